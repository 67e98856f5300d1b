import { mkdir, writeFile } from 'node:fs/promises'
import type { PanelText, SchematicText } from '#content/exercises/exercise.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { buildPanel, SCREENS } from '#view/wiring/testing/build-panel.ts'
import { flawsOf } from '#view/wiring/testing/wire-flaws.ts'
import { markingsOf } from '../art/printed.ts'
import { type Arrangement, arrange, arrangements, type Room, scaleWithWires } from './arrange.ts'

/** Of these the ones whose keys the command names, else all. */
export function wantedOf<Written extends { key: string; title: string }>(all: readonly Written[]): readonly Written[] {
  const keys = process.argv.slice(2).filter((word) => !word.startsWith('--'))
  const unknown = keys.filter((key) => !all.some((written) => written.key === key))
  if (unknown.length > 0) throw new Error(`There is no ${unknown.join(', ')}`)
  return keys.length > 0 ? all.filter(({ key }) => keys.includes(key)) : all
}

/** An opened exercise has so much room on a phone held upright, and on a tablet that lies. */
export const UPRIGHT: Room = { width: 360, height: 700, most: 1.2 }
export const LYING: Room = { width: 1150, height: 580, most: 2 }
/** Of so many arrangements the best is taken. */
const TRIES = 20

/** Works are looked at on both. */
const ANY: Room = { width: 600, height: 800, most: 1 }

/** Made again, a panel that hasn't changed gives the same file: its ids follow from the names of its devices. */
export async function panelScene({ given = [], settings = {}, wires, ...panel }: PanelText, room = ANY) {
  const { panel: built, scenes, name } = await buildPanel({ ...panel, wires: [...given, ...wires] }, SCREENS.tablet)
  for (const device of built.devices()) device.takeData({ ...device.data, alias: name(device.id) })
  await arrangeBest(built, scenes, room)
  const flaws = flawsIn(built)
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

function flawsIn(panel: Panel) {
  const { crossings: _crossings, length: _length, ...counts } = flawsOf(panel, markingsOf)
  return Object.entries(counts).filter(([, count]) => count > 0)
}

/** The largest terminals of which all wires are in sight and easy to follow. */
async function arrangeBest(panel: Panel, scenes: ControlManager, room: Room) {
  const tried: { arrangement: Arrangement; worth: number }[] = []
  for (const arrangement of arrangements(panel, room).slice(0, TRIES)) {
    arrange(panel, arrangement)
    await scenes.beautify()
    const seen = Math.min(arrangement.scale, scaleWithWires(panel, room))
    tried.push({ arrangement, worth: seen - flawsIn(panel).length })
  }
  arrange(panel, tried.reduce((best, next) => (next.worth > best.worth ? next : best)).arrangement)
  await scenes.beautify()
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
