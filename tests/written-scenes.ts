import { mkdir, writeFile } from 'node:fs/promises'
import type { PanelText, SchematicText } from '#content/exercises/exercise.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { buildPanel } from '#view/wiring/testing/build-panel.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'

/** Of these the ones whose keys the command names, else all. */
export function wantedOf<Written extends { key: string; title: string }>(all: readonly Written[]): readonly Written[] {
  const keys = process.argv.slice(2).filter((word) => !word.startsWith('--'))
  const unknown = keys.filter((key) => !all.some((written) => written.key === key))
  if (unknown.length > 0) throw new Error(`There is no ${unknown.join(', ')}`)
  return keys.length > 0 ? all.filter(({ key }) => keys.includes(key)) : all
}

/** Devices stand in rows that a phone and a tablet both show whole, with terminals as large as can be. */
const BOOK = { size: { width: 620, height: 1000 }, room: { width: 620, height: 900 } }

/** Made again, a panel that hasn't changed gives the same file: its ids follow from the names of its devices. */
export async function panelScene({ given = [], settings = {}, wires, ...panel }: PanelText) {
  const { panel: built, scenes, name } = await buildPanel({ ...panel, wires: [...given, ...wires] }, BOOK)
  for (const device of built.devices()) device.takeData({ ...device.data, alias: name(device.id) })
  await scenes.beautify()
  const { cells, corners, screws, captions, devices } = flawsOf(built)
  const flaws = Object.entries({ cells, corners, screws, captions, devices }).filter(([, count]) => count > 0)
  if (flaws.length > 0) console.log('Wires are hard to follow:', Object.fromEntries(flaws))
  const ids = new Map<string, string>()
  for (const { id, alias, pins } of built.devices()) {
    ids.set(id, alias)
    pins.forEach((pin, at) => {
      ids.set(pin.id, `${alias}#${at + 1}`)
    })
  }
  ;[...built.lines.lineMap.keys()].forEach((id, at) => {
    ids.set(id, `wire-${at + 1}`)
  })
  const scene = JSON.parse(await scenes.snapshot(), (_, value) => ids.get(value) ?? value)
  for (const { id, data } of scene.children) {
    if (given.some((_, at) => id === `wire-${at + 1}`)) data.skipPlayback = true
    const { program, ...others } = settings[id] ?? {}
    Object.assign(data, others)
    if (program) data.extInfo = { ...data.extInfo, program: programCalled(String(program)) }
  }
  return JSON.stringify(scene)
}

function programCalled(name: string) {
  const found = builtInExampleItems.find(({ path }) => path.endsWith(`/${name}.json`))
  if (!found) throw new Error(`There is no program ${name}`)
  return found.data
}

export const schematicScene = ({ parts, wires, sheet }: SchematicText): string =>
  JSON.stringify(buildScene(parts as Parts, wires, sheet))

/** Each has files of its own, so that several people can write at the same time. */
export async function keepMade(
  kind: 'works' | 'exercises',
  key: string,
  contents: object,
  pictures: Record<string, Buffer>,
) {
  const folder = `src/content/${kind}/made`
  await mkdir(`${folder}/pictures`, { recursive: true })
  await writeFile(`${folder}/${key}.json`, `${JSON.stringify(contents, null, 2)}\n`)
  for (const [name, picture] of Object.entries(pictures)) await writeFile(`${folder}/pictures/${name}.webp`, picture)
  console.log(key)
}
