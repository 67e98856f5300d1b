/*
 * Checks that the sheet's own evaluation and the solver agree on powers, loads, device states and
 * conflicts. One helper lists the moves a sheet allows, another plays them on one sheet and runs
 * the shadow comparison after each. The tests feed these with known circuits, single symbols on
 * varied feeds and pseudo-random wirings. Moves add up on the same sheet, so a comparison also
 * depends on the moves before it.
 */
import { expect, test } from 'vitest'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { buildScene, type Parts } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS, TEMPLATES } from '#view/schematic/testing/circuits.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { formatShadowSummaryLine, runSchemaRuntimeShadow, unsupportedSymbolTypes } from './shadow.ts'

const TYPES = Object.keys(SYMBOLS) as SymbolType[]
const UNKNOWN = unsupportedSymbolTypes(TYPES.map((symbolType) => ({ symbolType })))

type Move = [name: string, make: (sheet: TestSheet) => void]

/** Every device and switch of a sheet in turn, there and back. */
function movesOf(sheet: TestSheet): Move[] {
  // Devices A and B give A true, B true, A false, B false, so states overlap. Each move takes its
  // sheet as an argument, which lets one list drive two sheets of the same build.
  const devices = [true, false].flatMap((moved) =>
    sheet.deviceRegistry.getAll().map(({ deviceId, deviceType, tagName }): Move => {
      const name = `${deviceId} ${moved}`
      if (deviceType === 'overload') return [name, (on) => on.trip(tagName, moved)]
      // Elapsing has no direction, so a timer gets the same move in both rounds.
      if (deviceType.endsWith('timer')) return [name, (on) => on.elapse(tagName)]
      return [name, (on) => on.set(tagName, moved)]
    }),
  )
  const turns = [...sheet.symbols.values()].flatMap(({ id, symbolType }) =>
    Object.keys(SYMBOLS[symbolType].positions ?? {}).map(
      (position): Move => [`${id} ${position}`, (on) => on.turn(id, position)],
    ),
  )
  return [...devices, ...turns]
}

/** After each move the solver must find what the sheet shows. */
function compareThroughout(name: string, sheet: TestSheet) {
  const compare = (moment: string) => {
    const run = runSchemaRuntimeShadow(sheet)
    // The solver can judge these; the sheet runs them itself all the same.
    const line = formatShadowSummaryLine({ ...run, unsupported: run.unsupported.filter((type) => type !== 'switch') })
    // An unstable solve fails here too, since it counts as an issue even without diffs.
    expect(line, `${name}, ${moment}\n${JSON.stringify(run.diffs)}`).toContain('issues=none')
  }
  compare('at rest')
  for (const [moment, make] of movesOf(sheet)) {
    make(sheet)
    compare(moment)
  }
}

const shown = (sheet: TestSheet) => sheet.pinManager.getAll().map(({ id, powers }) => `${id} ${powers}`)

test('both evaluators agree about every known circuit, whatever came before', () => {
  for (const [name, build] of Object.entries({ ...CIRCUITS, ...TEMPLATES })) {
    compareThroughout(name, new TestSheet(build(), 'sheet'))
    // Fresh builds, because the comparison above leaves its sheet moved.
    const [sheet, solver] = [new TestSheet(build(), 'sheet'), new TestSheet(build(), 'solver')]
    const moves = movesOf(sheet)
    // Going back through the list reaches the same moves from other prior states.
    for (const [moment, make] of [...moves, ...moves.toReversed()]) {
      for (const each of [sheet, solver]) make(each)
      expect(shown(solver), `${name}, ${moment}`).toEqual(shown(sheet))
    }
  }
})

test('both evaluators agree about every kind of symbol', () => {
  const feeds = ['L1', 'N', 'L2', 'L3', 'PE']
  for (const symbolType of TYPES) {
    const { pins, role } = SYMBOLS[symbolType]
    if (pins.length === 0 || role === 'origin' || UNKNOWN.includes(symbolType)) continue
    // Two pins get L1 and N, then N and L2, then L2 and L3.
    for (const shift of [0, 1, 2]) {
      const wires = pins.map((_, i) => `${feeds[(i + shift) % feeds.length]} - X1.${i + 1}`)
      // The second half of the pins is left to what the symbol itself brings there.
      const half = wires.slice(0, Math.ceil(pins.length / 2))
      for (const rows of [wires, half])
        compareThroughout(symbolType, new TestSheet(buildScene({ X1: symbolType }, rows.join('\n')), 'sheet'))
    }
  }
})

test('both evaluators agree about circuits that nobody would draw', () => {
  let seed = 7
  const random = (below: number) => {
    // The fixed seed repeats the same scenes on every run. From 7 the first call stores
    // 1282168116, so random(2) gives 0 and the first part is taken from the tags.
    seed = (seed * 1103515245 + 12345) % 2 ** 31
    return seed % below
  }
  const tags: { [Type in SymbolType]?: string[] } = {
    coil: ['KM1', 'KM2', 'KA1'],
    contact_no: ['KM1', 'KM2', 'KA1', 'SB1'],
    contact_nc: ['KM1', 'KM2', 'KA1', 'SB1'],
    on_delay_time_coil: ['KT1'],
    on_delay_contact_no: ['KT1'],
    off_delay_time_coil: ['KT2'],
    off_delay_contact_nc: ['KT2'],
  }
  const kinds = TYPES.filter((type) => SYMBOLS[type].pins.length > 1 && !UNKNOWN.includes(type))
  let unsettled = 0
  for (let scene = 0; scene < 100; scene++) {
    const parts: Parts = {}
    for (let i = 0; i < 12; i++) {
      // The 7 must match the number of keys in tags: a larger bound could yield undefined, a
      // smaller one would leave kinds out.
      const type = random(2) ? kinds[random(kinds.length)]! : (Object.keys(tags) as SymbolType[])[random(7)]!
      const choice = tags[type] ?? ['X1', 'X2', 'X3']
      // The index keeps parts that share a tag from overwriting each other.
      parts[`${choice[random(choice.length)]} ${i}`] = type
    }
    const ends = [
      ...Object.entries(parts).flatMap(([name, type]) =>
        SYMBOLS[type as SymbolType].pins.map((_, i) => `${name}.${i + 1}`),
      ),
      ...['L1', 'L2', 'L3', 'N', 'PE', 'L', 'N b'],
    ]
    const wires = Array.from({ length: 30 }, () => `${ends[random(ends.length)]} - ${ends[random(ends.length)]}`)
    const sheet = new TestSheet(buildScene(parts, wires.join('\n')), 'sheet')
    if (sheet.run()) compareThroughout(`scene ${scene}`, sheet)
    else unsettled++
  }
  // Unsettled scenes are not compared, so this bound guarantees that at least 91 of the 100 were.
  expect(unsettled).toBeLessThan(10)
})
