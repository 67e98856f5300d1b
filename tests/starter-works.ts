// Makes the works that every square begins with: each is opened and published in its own editor, as a user would, and
// what has arrived in the cloud goes to src/content/works/made. `node scripts/starter-works.mjs` runs it.
import { WORK_SOURCES } from '#content/works/sources.ts'
import type { StarterWork, WorkSource } from '#content/works/work.ts'
import { APPLICATIONS } from '#plc/examples/applications.ts'
import { exampleProgram } from '#plc/examples/program.ts'
import { openPublisher } from './publishing.ts'
import { keepMade, panelScene, schematicScene, wantedOf } from './written-scenes.ts'

/**
 * `scene` is a function, so a scene is built when the loop at the end gets to its draft, not while
 * the list is put together.
 */
type Draft = Pick<StarterWork, 'key' | 'kind' | 'title' | 'description' | 'isHot'> & { scene(): Promise<string> }

const HOT_PROGRAMS = ['44-traffic-light-fx', '44-traffic-light-siemens']

const programs = APPLICATIONS.flatMap((example) =>
  (['fx', 'siemens'] as const).map((dialect): Draft => {
    const program = exampleProgram(example, dialect)
    const { name = '', description = '' } = program.metadata ?? {}
    // Takes off a leading number and a closing pair of brackets: "12 Pump (FX)" becomes "Pump".
    // Brackets elsewhere stay, and a program without a name gets an empty title.
    const title = name.replace(/^\d+\s*|\s*\([^()]*\)$/g, '')
    const key = `${example.slug}-${dialect}`
    // The match is exact, so an entry in `HOT_PROGRAMS` must be the slug followed by the dialect:
    // `44-traffic-light` and `fx` give `44-traffic-light-fx`.
    const isHot = HOT_PROGRAMS.includes(key)
    return { key, kind: 'ladder', title, description, isHot, scene: async () => JSON.stringify(program) }
  }),
)

function draftOf(source: WorkSource): Draft {
  const { key, title, description, isHot = false } = source
  const texts = { key, title, description, isHot }
  if ('schematic' in source) return { ...texts, kind: 'schematic', scene: async () => schematicScene(source.schematic) }
  return { ...texts, kind: 'wiring', scene: () => panelScene(source.panel) }
}

const publisher = await openPublisher()
for (const { scene, ...texts } of wantedOf([...WORK_SOURCES.map(draftOf), ...programs])) {
  const { key, kind, title } = texts
  // Works go through the one publisher in turn. The picture is split off here because `keepMade`
  // takes it apart from the texts and contents, under the work's key.
  const { picture, ...contents } = await publisher.publish(kind, key, title, await scene())
  await keepMade('works', key, { ...texts, ...contents }, { [key]: picture })
}
await publisher.close()
