import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import { runCheckEngine } from '#view/schematic/check/engine.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import type { LineRecord, SceneJson } from '#view/schematic/model/scene-json.ts'
import { dice } from './dice.ts'
import { TestSheet } from './test-sheet.ts'

const ORDERS = 3

/**
 * All that the checker says about a circuit, whichever of its parts was placed first and wherever on its conductors the
 * wires end, while hands work everything on it: at rest, switch by switch, and with the main switch off again while the
 * others stay.
 */
export function everyWordAbout(scene: SceneJson): string[] {
  const words = new Set<string>()
  const roll = dice(scene.symbols.length)
  const shuffled = <Item>(items: readonly Item[]) =>
    items
      .map((item) => ({ item, place: roll(1000) }))
      .sort((a, b) => a.place - b.place)
      .map(({ item }) => item)
  for (let order = 0; order < ORDERS; order++) {
    const { symbols, devices, lines } = structuredClone(scene)
    const mixed = { ...scene, symbols: shuffled(symbols), devices: shuffled(devices), lines: rewired(shuffled(lines)) }
    const sheet = new TestSheet(order === 0 ? structuredClone(scene) : mixed)
    workEverything(sheet, (moment) => {
      for (const { title } of runCheckEngine(sheet)) words.add(`${title} (${moment})`)
    })
  }
  return [...words]
}

/** The same terminals joined, each with the next one in the order in which these wires come to them. */
function rewired(lines: readonly LineRecord[]): LineRecord[] {
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  const last = new Map<string, string>()
  return [...new Set(lines.flatMap(({ startPinId, endPinId }) => [startPinId, endPinId]))].flatMap((endPinId) => {
    const startPinId = last.get(find(endPinId))
    last.set(find(endPinId), endPinId)
    return startPinId ? [{ id: `${startPinId}-${endPinId}`, startPinId, endPinId }] : []
  })
}

/** Moves all that a hand or a clock moves, several times, and looks after each move. */
export function workEverything(sheet: TestSheet, look: (moment: string) => void) {
  look('at rest')
  for (const moved of [true, false, true])
    for (const { deviceType, tagName, state } of sheet.deviceRegistry.getAll()) {
      // Nothing counts in a timer that gets no supply.
      if (deviceType === 'timer' && !state.coilEnergized) continue
      if (deviceType.endsWith('timer')) sheet.elapse(tagName)
      else if (deviceType === 'overload') sheet.trip(tagName)
      else if (hasCoil(deviceType)) continue
      else sheet.set(tagName, moved)
      look(`${tagName} ${moved}`)
      if (deviceType === 'overload') sheet.trip(tagName, false)
      // A button that is let go leaves what it has started.
      if (deviceType === 'switch') sheet.set(tagName, !moved)
      look(`after ${tagName} ${moved}`)
    }
  for (const { id, symbolType } of sheet.symbols.values())
    for (const position of Object.keys(SYMBOLS[symbolType].positions ?? {})) {
      sheet.turn(id, position)
      look(`${id} ${position}`)
    }
}
