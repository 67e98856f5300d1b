/*
 * Runs whole panels with PLCs on a test clock and checks them from outside, by the states of
 * devices, the colours of lamps, messages and toasts. `plcPanel` feeds the PLC from the mains and
 * records the dialogs it asks for, since a program gets in through the callback of such a request.
 * `slidePanel` and `lampPanel` build on it for pulse outputs and for a lamp that shows the running
 * program. Time passes by `wait`, whereas downloads, loads and edits are promises that have to be
 * awaited first.
 */
import { expect, test, vi } from 'vitest'
import { builtInExampleItems } from '#plc/examples/index.ts'
import type { EngineAction, EngineRung, PlcEngineProgram } from '#plc/types.ts'
import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import { PlcKernelWasm } from '#plc-runtime/plc-kernel-wasm.ts'
import { Box, Group, type Node } from '#view/canvas/index.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import type { PlcDevice } from './plc-device.ts'
import type { RuntimeStatus } from './readings.ts'

// Both lines act on the whole module, before any test sets up a panel.
vi.spyOn(console, 'log').mockReturnValue()
setKernelPlatform('android')

/**
 * Picks by the end of the path, so the name goes without folder and extension. An unknown name
 * throws here.
 */
const example = (name: string) => builtInExampleItems.find(({ path }) => path.endsWith(`${name}.json`))!.data

/** A panel with a PLC that has its mains, and what it has asked of the page. */
function plcPanel(type: string, more: Record<string, string> = {}) {
  const panel = testPanel({ A1: type, ...more })
  const asked: { type: string; request: Record<string, unknown> }[] = []
  // Stands in for the page: nothing opens, the request is only noted, so a test can look at it or
  // call its callback.
  panel.panel.circuit.openDialog = (type, request) => void asked.push({ type, request: request as never })
  // The makes name their live terminal differently, so the pins tell which one to wire.
  const live = panel.device('A1').pins.some(({ label }) => label === 'L1') ? 'L1' : 'L'
  panel.wire('L', `A1.${live}`, 'N', 'A1.N')
  /** As from the library. */
  async function download(program: unknown) {
    // The tap has to come first, because it makes the PLC ask for a program and the newest request
    // then holds the callback. After that resolves, 100 ms let scans with the new program reach
    // the circuit.
    panel.tap('A1', 'download')
    await (asked.at(-1)!.request.cb as (program: unknown) => Promise<void>)(program)
    panel.wait(100)
  }
  return { panel, asked, download }
}

/**
 * `marks` holds the common of the inputs, the start input, the stop input and the output, in this
 * order. `common` is the terminal that feeds the output's group.
 */
const makes: [type: string, program: string, plus: string, minus: string, marks: string[], common: string][] = [
  ['Plc2Sprite', '32-self-lock-siemens', 'L+', 'M', ['1M', 'I0.0', 'I0.1', 'Q0.0'], '1L'],
  ['Plc3umrSprite', '32-self-lock-fx', '24V', '0V', ['S/S', 'X0', 'X1', 'Y0'], 'COM1'],
]
test.each(makes)('%s holds a contactor in, by two buttons', async (type, program, plus, minus, marks, common) => {
  const { panel, download } = plcPanel(type, {
    SB1: 'ComplexSwitchGreenSprite',
    SB2: 'ComplexSwitchRedSprite',
    KM1: 'AcNoContactorSprite',
  })
  const [inputs, start, stop, output] = marks.map((mark) => `A1.${mark}`) as [string, string, string, string]
  // `wire` takes its terminals two at a time: here minus to the common of the inputs, plus to one
  // side of SB1, and its other side to the start input.
  panel.wire(`A1.${minus}`, inputs, `A1.${plus}`, 'SB1.23/NO', 'SB1.24/NO', start)
  panel.wire(`A1.${plus}`, 'SB2.23/NO', 'SB2.24/NO', stop, 'L', `A1.${common}`, output, 'KM1.A1', 'KM1.A2', 'N')
  await download(example(program))
  // A contactor reads `up` while released and `down` while pulled in. That it stays down after SB1
  // is let go shows that the program holds it.
  expect(panel.state('KM1')).toBe('up')
  expect(panel.press('SB1').wait(50).release('SB1').state('KM1')).toBe('down')
  expect(panel.press('SB2').wait(50).release('SB2').state('KM1')).toBe('up')
  // A power cut lets it fall, and the program begins anew.
  panel.press('SB1').wait(50).release('SB1').unwire('N', 'A1.N')
  // The second `up` is read after the mains are back: the hold was lost with the power, and only a
  // new press would start it again.
  expect([panel.wait(50).state('KM1'), panel.wire('N', 'A1.N').wait(100).state('KM1')]).toEqual(['up', 'up'])
  expect(panel.toasts).toEqual([])
})

test.each([
  ['Plc2Sprite', 'L1', 'L+'],
  ['Plc3umtSprite', 'L', '24V'],
])('%s stays dark with live and neutral exchanged, and says why', (type, live, plus) => {
  const panel = testPanel({ A1: type }).wire('L2', 'A1.N', 'N', `A1.${live}`)
  // The plus of the PLC's own 24 V reads 2 as long as the unit is dark and 2000 once it is fed the
  // right way round.
  expect([panel.message('A1'), panel.code(`A1.${plus}`)]).toEqual([`${live}、N 接反`, 2])
  panel.unwire('L2', 'A1.N').unwire('N', `A1.${live}`).wire('L2', `A1.${live}`, 'N', 'A1.N')
  expect([panel.message('A1'), panel.code(`A1.${plus}`)]).toEqual(['', 2000])
})

test.each([
  ['24 V DC', 'U1.+V1', 'U1.-V1'],
  ['36 V of a transformer', 'T1.36V', 'T1.#6'],
  ['two phases', 'L1', 'L2'],
])('a PLC fed with %s stays dark and says why', (_, live, neutral) => {
  const panel = testPanel({ A1: 'Plc3umrSprite', U1: 'SwitchPowerSprite', T1: 'ControlTransformerSprite' })
  // The sources get their mains first, then the pair under test goes to the PLC. Its message must
  // be the same for all three rows.
  panel.wire('L', 'U1.L', 'N', 'U1.N', 'L', 'T1.L', 'N', 'T1.#2', live, 'A1.L', neutral, 'A1.N')
  expect([panel.message('A1'), lampsOf(panel)]).toEqual(['仅支持AC220', []])
  panel.unwire(live, 'A1.L').unwire(neutral, 'A1.N').wire('L1', 'A1.L', 'N', 'A1.N')
  expect([panel.message('A1'), lampsOf(panel).length]).toEqual(['', 1])
})
/** What a PLC says that should get 24 V DC. */
const onMains = (type: string) => (type === 'Plc2ST40Sprite' ? ['真实的 ST40 用 24V DC 供电，接 220V 会烧坏'] : [])
test('24 V DC reach the PLC that wants them over an earthed bar too', () => {
  const panel = testPanel({ A1: 'Plc2ST40Sprite', U1: 'SwitchPowerSprite' }).wire('L', 'U1.L', 'N', 'U1.N')
  // The minus reaches the PLC over E alone, with no direct wire between the supply's minus and the
  // terminal N.
  panel.wire('U1.-V1', 'E', 'U1.+V1', 'A1.L1', 'E', 'A1.N')
  expect([panel.message('A1'), lampsOf(panel).length]).toEqual(['', 1])
  // The same two potentials, exchanged at the terminals: the reversal has to be recognised over
  // the bar as well.
  panel.unwire('U1.+V1', 'A1.L1').unwire('E', 'A1.N').wire('U1.+V1', 'A1.N', 'E', 'A1.L1')
  expect([panel.message('A1'), lampsOf(panel)]).toEqual(['L1、N 接反', []])
})
test.each([
  ['V20Sprite', ['L1', 'L2', 'L3'], '14 0V'],
  ['MS300Sprite', ['R/L1', 'S/L2', 'T/L3'], 'DCM-1'],
  ['ACS510Sprite', ['#28', '#29', '#30'], '11 GND'],
])('24 V DC reach it also with their minus on the 0 V of a %s, and not the wrong way round', (drive, mains, zero) => {
  const panel = testPanel({ A1: 'Plc2ST40Sprite', U1: 'SwitchPowerSprite', VF: drive })
  panel.wire('L', 'U1.L', 'N', 'U1.N', 'U1.+V1', 'A1.L1', 'U1.-V1', 'A1.N')
  // The position picks the phase: place 0 goes to L1, place 1 to L2 and place 2 to L3.
  for (const [at, terminal] of mains.entries()) panel.wire(`L${at + 1}`, `VF.${terminal}`)
  const seen = () => [panel.message('A1'), lampsOf(panel).length]
  // `wire` returns the panel, which is truthy, so `&&` merely puts the wiring before the reading
  // within one expression. Other tests below do the same.
  expect(panel.wire('A1.N', `VF.${zero}`) && seen()).toEqual(['', 1])
  panel.unwire('U1.+V1', 'A1.L1').unwire('U1.-V1', 'A1.N').unwire('A1.N', `VF.${zero}`)
  // Now the drive's 0 V is joined to the terminal that gets the supply's minus, here L1, so the
  // drive agrees with the reversed feed and must not hide it.
  panel.wire('U1.+V1', 'A1.N', 'U1.-V1', 'A1.L1', 'A1.L1', `VF.${zero}`)
  expect(seen()).toEqual(['L1、N 接反', 0])
})
test('the PLC whose real counterpart wants 24 V DC takes it, and says so when it gets the mains', () => {
  const panel = testPanel({ A1: 'Plc2ST40Sprite', U1: 'SwitchPowerSprite' }).wire('L', 'U1.L', 'N', 'U1.N')
  panel.wire('U1.+V1', 'A1.L1', 'U1.-V1', 'A1.N')
  expect([panel.message('A1'), lampsOf(panel).length, panel.toasts]).toEqual(['', 1, []])
  // The DC wires go before the mains come, so the two sources never meet. The PLC runs on as
  // before, and the toast is the only difference.
  panel.unwire('U1.+V1', 'A1.L1').unwire('U1.-V1', 'A1.N').wire('L', 'A1.L1', 'N', 'A1.N').wait(1000)
  expect([panel.message('A1'), lampsOf(panel).length, panel.toasts]).toEqual(['', 1, onMains('Plc2ST40Sprite')])
  // Two phases are a different matter from live and neutral: the PLC goes dark, with a message
  // that asks for 24 V DC.
  panel.unwire('L', 'A1.L1').unwire('N', 'A1.N').wire('L1', 'A1.L1', 'L2', 'A1.N')
  expect([panel.message('A1'), lampsOf(panel)]).toEqual(['请接DC24V', []])
})
test.each([
  ['Plc3umrSprite', 'L'],
  ['Plc2ST40Sprite', 'L1'],
])('%s stays dark between the plus of a supply and what is not its minus', (type, live) => {
  const panel = testPanel({ A1: type, U1: 'SwitchPowerSprite', U2: 'TemperatureControllerSsrSprite' })
  // The PLC hangs between the plus of U1 and a terminal of U2, so the two ends belong to different
  // supplies.
  panel.wire('L', 'U1.L', 'N', 'U1.N', 'L', 'U2.A1', 'N', 'U2.A2', 'U1.+V1', `A1.${live}`, 'U2.NO', 'A1.N')
  expect(lampsOf(panel)).toEqual([])
  // The neutral of the mains is not the minus of U1 either, although U1 is fed from those mains.
  expect(lampsOf(panel.unwire('U2.NO', 'A1.N').wire('N', 'A1.N'))).toEqual([])
})

/**
 * The two checks are independent because a box can hold children too, as the buttons and the run
 * switch do: such a box gives its own fill and then those below it.
 */
const fills = (node: Node): unknown[] => [
  ...(node instanceof Box ? [node.fill] : []),
  ...(node instanceof Group ? node.children.flatMap(fills) : []),
]
/**
 * Goes by colour alone: the greens and reds of lit lamps count, the dark fill does not. Any box in
 * one of these colours is counted, so a run switch in its red stop fill would be too.
 */
const lampsOf = (panel: ReturnType<typeof testPanel>) =>
  fills(panel.device('A1').node).filter((fill) => /^#(4ade80|f87171|ef4444)$/.test(String(fill)))
test.each([
  ['Plc2Sprite', '1M', '01-contact-no-out-siemens'],
  ['Plc3umrSprite', 'S/S', '01-contact-no-out-fx'],
])('%s has no lamp on while its neutral wire is missing, whatever is wrong', async (type, common, program) => {
  const { panel, download } = plcPanel(type)
  expect(lampsOf(panel)).toHaveLength(1)
  // A live wire at the common of the inputs is the fault that lights the error lamp, here
  // `#ef4444`.
  panel.wire('L', `A1.${common}`)
  await download(example(program))
  expect(lampsOf(panel)).toContain('#ef4444')
  // The fault is still wired, yet without neutral the PLC has no power, and that has to win over
  // the error.
  expect(lampsOf(panel.unwire('N', 'A1.N'))).toEqual([])
})

test.each([
  ['L', ['漏电']],
  ['N', ['PE 接错了']],
  ['E', []],
])('the earth terminal of a PLC at %s', (supply, toasts) => {
  // Live and neutral at the earth terminal each get a toast of their own, while E belongs there
  // and gets none.
  expect(testPanel({ A1: 'Plc2Sprite' }).wire(supply, 'A1.E').toasts).toEqual(toasts)
})

const plcOf = (panel: ReturnType<typeof testPanel>) => panel.device('A1') as PlcDevice

/** 3200 pulses of 2 kHz each time the first input comes on. */
function pulses(dialect: string): PlcEngineProgram {
  // At 2000 pulses a second the 3200 take 1.6 s, which the waits of the tests below are measured
  // by.
  const isFx = dialect === 'fx'
  const metadata = { name: 'pulses', description: '' }
  const head = { metadata, scanDefaultMs: 20, version: isFx ? '1.0' : 'siemens-0.1' }
  const constant = (value: number) => ({ kind: 'const', value })
  // The last letter of the area sets the width of the move: SMB is a byte, SMW a word and SMD a
  // double word.
  const move = (id: string, area: string, index: number, value: number) => ({
    id,
    type: 'mov',
    dataType: area.endsWith('D') ? 'dword' : area.endsWith('W') ? 'word' : 'byte',
    source: constant(value),
    target: { area, index },
  })
  // `plsy` carries its frequency and count itself. `pls` names just a channel, so the moves have
  // to stand before it and fill the registers it works from.
  const actions = isFx
    ? [{ id: 'p', type: 'plsy', freq: constant(2000), pulses: constant(3200), output: { area: 'Y', index: 0 } }]
    : [
        move('c', 'SMB', 67, 0xc0),
        move('f', 'SMW', 68, 2000),
        move('n', 'SMD', 72, 3200),
        { id: 'p', type: 'pls', channel: 0 },
      ]
  // The siemens contact passes for one scan as the input comes on, so one press starts one train.
  // The fx contact stays closed as long as the input is on, and `plsy` is held on by it.
  const condition = { id: 'x', type: 'contact', op: isFx ? 'NO' : 'RISING', ref: { area: isFx ? 'X' : 'I', index: 0 } }
  const rungs = [{ id: 'r', title: '', condition, actions: actions as unknown as EngineAction[] }]
  return (isFx ? { ...head, rungs } : { ...head, dialect: 'siemens', networks: rungs }) as PlcEngineProgram
}

/** The same, and as soon as they are out, as many with the output for the direction on. */
function thereAndBack(dialect: string): PlcEngineProgram {
  // Each call builds a new program, so pushing more rungs into it does not touch the one that
  // other tests download.
  const program = pulses(dialect)
  const rungs = program.rungs ?? program.networks!
  const isFx = dialect === 'fx'
  const contact = (op: string, area: string, index: number) => ({
    id: `c ${area}`,
    type: 'contact',
    op,
    ref: { area, index },
  })
  const set = (area: string, index: number) => ({ id: `set ${area}`, type: 'coil', op: 'SET', target: { area, index } })
  // Bits are counted through the whole area: bit 7 of byte 66 has the index 8 * 66 + 7 = 535.
  const done = isFx ? contact('NO', 'M', 8029) : contact('RISING', 'SM', 8 * 66 + 7)
  // Both the end of the pulses and the first input are needed, so the slide turns back only if the
  // input is still on by then. M1 remembers the turn for the next rung.
  const turn = {
    condition: { id: 's', type: 'series', children: [done, contact('NO', isFx ? 'X' : 'I', 0)] },
    actions: [isFx ? set('Y', 3) : set('Q', 2), set('M', 1)],
  }
  // Repeats just the last action of the first rung. For siemens that is `pls` without its moves,
  // so the second train runs on the values the first rung has loaded.
  const back = {
    condition: { ...contact('NO', 'M', 1), id: 'turned' },
    actions: [{ ...rungs[0]!.actions.at(-1)!, id: 'back' }],
  }
  // The turn is placed before the way back, so the direction is already set when the second train
  // is started in the same scan.
  rungs.push({ id: 'r2', title: '', ...turn } as EngineRung, { id: 'r3', title: '', ...back } as EngineRung)
  return program
}

const positionOf = (panel: ReturnType<typeof testPanel>, name = 'M1') => Number(panel.device(name).data.positionMm)

/**
 * `marks` holds the common of the inputs, the first input, the pulse output and the output for the
 * direction. `supply` lists wires in pairs, and its second entry is the terminal where the outputs
 * get their plus.
 */
const transistors: [type: string, dialect: string, plus: string, minus: string, marks: string[], supply: string[]][] = [
  ['Plc2ST40Sprite', 'siemens', 'L+', 'M', ['1M', 'I0.0', 'Q0.0', 'Q0.2'], ['A1.L+', 'A1.2L+', 'A1.M', 'A1.2M']],
  ['Plc3umtSprite', 'fx', '24V', '0V', ['S/S', 'X0', 'Y0', 'Y3'], ['A1.24V', 'A1.+V0']],
]
/** The PLC's first output sends pulses over a switch, another one gives the direction. */
function slidePanel([type, , plus, minus, marks, supply]: (typeof transistors)[number]) {
  const plc = plcPanel(type, {
    B1: 'ProximityPNPSensorSprite',
    S1: 'SpstSwitchSprite',
    U1: 'StepperDriverSprite',
    M1: 'StepperSlideSprite',
  })
  const { panel } = plc
  const [common, input, output, direction] = marks.map((mark) => `A1.${mark}`) as [string, string, string, string]
  const [p, m] = [`A1.${plus}`, `A1.${minus}`]
  // The sensor gets plus and minus at #1 and #2 and drives the input from #3, so pressing B1
  // switches the input on.
  panel.wire(m, common, p, 'B1.#1', m, 'B1.#2', 'B1.#3', input, ...supply, p, 'U1.VCC', m, 'U1.GND')
  // S1 lies between the pulse output and PUL+ of the driver. While it is open the PLC can send its
  // pulses without any reaching the driver.
  panel.wire(output, 'S1.1', 'S1.2', 'U1.PUL+', 'U1.PUL-', m, direction, 'U1.DIR+', 'U1.DIR-', m)
  panel.wire('U1.A+', 'M1.A+', 'U1.A-', 'M1.A-', 'U1.B+', 'M1.B+', 'U1.B-', 'M1.B-')
  return { ...plc, output }
}
test.each(transistors)('%s moves a slide, pulse by pulse', async (...row) => {
  const [type, dialect] = row
  const { panel, download, output } = slidePanel(row)
  await download(pulses(dialect))
  const home = positionOf(panel)
  // Half a turn of the screw with 5 mm a turn: at first the driver's wire is open.
  panel.press('B1').wait(2500).release('B1').wait(500)
  // The PLC has sent its whole train by now, and the slide has not moved because S1 is open.
  expect(positionOf(panel)).toBe(home)
  panel.tap('S1').wait(500)
  // Closing S1 afterwards moves nothing either: pulses that are gone are not made up for.
  expect(positionOf(panel)).toBe(home)
  // 800 ms lie in the middle of the 1.6 s, so driver and slide have to be seen running.
  panel.press('B1').wait(800)
  expect(panel.states('U1', 'M1')).toEqual(['run', 'run'])
  // The snapshot wants the address without its device, so `slice(3)` turns `A1.Q0.0` into `Q0.0`.
  expect(plcOf(panel).getPulseOutputSnapshot(output.slice(3))).toMatchObject({ active: true, level: true })
  panel.wait(1700).release('B1').wait(500)
  // 3200 pulses are half a turn and a turn is 5 mm, so exactly 2.5 mm are due. One lost or doubled
  // pulse would already show.
  expect([home - positionOf(panel), ...panel.states('U1', 'M1')]).toEqual([2.5, 'idle', 'idle'])
  expect(panel.code(output), 'the output once the pulses are out').toBe(2)
  expect(panel.toasts).toEqual(onMains(type))
  // The smaller one adds up what it has ever sent.
  const count = dialect === 'fx' ? 6400 : 3200
  // Two trains were sent, the first one with S1 open. The fx count adds them to 6400, whereas the
  // siemens count is that of the last train.
  expect(plcOf(panel).getPulseOutputSnapshot(output.slice(3))).toMatchObject({ count, active: false, level: false })
})

test.each(transistors)('%s loses no pulse where a slide turns back at once', async (...row) => {
  const { panel, download } = slidePanel(row)
  await download(thereAndBack(row[1]))
  const home = positionOf(panel)
  // B1 is not released in this test, because the rung that turns the slide also asks for the
  // input.
  panel.tap('S1').press('B1').wait(1600)
  expect(home - positionOf(panel)).toBeGreaterThan(2.4)
  // Equality with the start is the point: as many pulses must count back as counted forth, also
  // where the direction changes between two trains.
  expect(positionOf(panel.wait(2000))).toBe(home)
})

const relayOutputs: [type: string, dialect: string, plus: string, minus: string, marks: string[]][] = [
  ['Plc2Sprite', 'siemens', 'L+', 'M', ['1M', 'I0.0', 'Q0.0']],
  ['Plc3umrSprite', 'fx', '24V', '0V', ['S/S', 'X0', 'Y0']],
]
test.each(relayOutputs)('%s counts the pulses of its relay', async (type, dialect, plus, minus, marks) => {
  const { panel, download } = plcPanel(type, { S1: 'SpstSwitchSprite' })
  const [common, input, output] = marks as [string, string, string]
  panel.wire(`A1.${minus}`, `A1.${common}`, `A1.${plus}`, 'S1.1', 'S1.2', `A1.${input}`)
  await download(pulses(dialect))
  // `marks` has bare addresses here, so nothing needs to be cut off before the snapshot is asked
  // for.
  const reading = () => plcOf(panel).getPulseOutputSnapshot(output)!
  panel.tap('S1').wait(800)
  expect(reading()).toMatchObject({ active: true })
  // Halfway through the train the exact count depends on when the scan began, so it is only held
  // between the two ends.
  expect(reading().count).toBeGreaterThan(0)
  expect(reading().count).toBeLessThan(3200)
  // Together with the 800 ms before, this is well past the 1.6 s of the train, so the count must
  // have stopped at 3200 precisely.
  panel.wait(1700)
  expect(reading()).toMatchObject({ count: 3200, active: false, level: false })
})

test.each(transistors)('%s switches nothing while a wire brings the mains to a group', async (...row) => {
  const [type, dialect, plus, minus, marks, supply] = row
  const { panel, download } = plcPanel(type, { KM: 'AcContactorSprite', K: 'IntermediateRelayDc8Sprite' })
  const [inputs, input, output] = marks.map((mark) => `A1.${mark}`) as [string, string, string]
  const common = supply[1]!
  // The output serves two loads at once: KM, whose other side is left open for the mains, and K,
  // which works on the PLC's own 24 V.
  panel.wire(`A1.${minus}`, inputs, `A1.${plus}`, input, output, 'KM.A1', output, 'K.#7', `A1.${minus}`, 'K.#8')
  await download(example(`01-contact-no-out-${dialect}`))
  // The toasts are counted before `requests` is emptied, and emptying it makes the next count
  // start anew. The last value is taken over a further 500 ms, where 0 is expected: a lasting
  // fault must not keep the circuit busy.
  const seen = () => {
    const toasts = panel.wait(500).toasts.length
    panel.requests.length = 0
    return [...panel.states('KM', 'K'), toasts, panel.runsIn(500)]
  }
  // Discards what the set-up and the download have caused, so that the first round of the loop
  // counts only its own toasts.
  seen()
  for (const [live, back] of [
    ['L', 'N'],
    ['N', 'L'],
    ['L1', 'N'],
  ] as const) {
    // Neither load may switch, whichever wire of the mains is at the common, and one toast per
    // fault is enough.
    expect(panel.wire(live, common, back, 'KM.A2') && seen(), `${live} at the common`).toEqual(['up', 'off', 1, 0])
    panel.unwire(live, common).unwire(back, 'KM.A2')
    expect(seen(), 'without a supply').toEqual(['up', 'off', 0, 0])
  }
  // With the proper supply K pulls in, which proves that the output was on all along and that only
  // the group's feed was missing.
  expect(panel.wire(...supply) && seen()).toEqual(['up', 'on', 0, 0])
  expect(panel.wire('L', output) && seen()).toEqual(['up', 'off', 1, 0])
  expect(panel.unwire('L', output) && seen()).toEqual(['up', 'on', 0, 0])
})
test.each(makes)('%s that lets the mains into its own 24 V is dark until the wire is gone', async (type, ...row) => {
  // The gap in the pattern skips the second input, which the simpler program does not use.
  const [program, plus, minus, [inputs, input, , output], common] = row
  const { panel, download } = plcPanel(type)
  // The common of the outputs is fed from the PLC's own plus. Once the program closes the output,
  // whatever is wired to it is joined to that plus, and this is how the mains get in.
  panel.wire(`A1.${minus}`, `A1.${inputs}`, `A1.${plus}`, `A1.${input}`, `A1.${plus}`, `A1.${common}`)
  // Just the front of the name is exchanged, so `32-self-lock-fx` becomes `01-contact-no-out-fx`
  // and the dialect still suits the PLC.
  await download(example(program.replace('32-self-lock', '01-contact-no-out')))
  panel.wire('L', `A1.${output}`).wait(1000)
  expect([lampsOf(panel), panel.toasts]).toEqual([[], [`端子“${plus}”接到了主电源，PLC 已断电`]])
  expect(lampsOf(panel.unwire('L', `A1.${output}`).wait(100)).length).toBeGreaterThan(0)
})
test('its 0 V at a common of the smaller PLC with transistors goes on switching, with a word', async () => {
  const { panel, download } = plcPanel('Plc3umtSprite', { K: 'IntermediateRelayDc8Sprite', KM: 'AcContactorSprite' })
  // The last pair ties 0 V to neutral. That gives the contactor further down a way back to the
  // mains, from L over its coil and Y1.
  panel.wire('A1.0V', 'A1.S/S', 'A1.24V', 'A1.X0', 'A1.0V', 'A1.+V0', 'A1.24V', 'K.#7', 'K.#8', 'A1.Y0', 'A1.0V', 'N')
  await download(example('01-contact-no-out-fx'))
  expect([panel.wait(100).state('K'), panel.toasts]).toEqual(['on', ['+V0 只能接 +24VDC']])
  // But no contactor on 220 V, whose current would return over it.
  panel.wire('A1.Y1', 'KM.A1', 'KM.A2', 'L').wait(100)
  // K falls as well although it hangs on Y0, because the whole group is cut off. The first toast
  // was checked above and is skipped.
  expect([panel.states('K', 'KM'), panel.toasts.slice(1)]).toEqual([
    ['off', 'up'],
    ['端子“Y1”接到了主电源，这组输出已断开'],
  ])
})

/** A lamp that is on while the program runs and X0 is off. */
const blinking = (...more: object[]) =>
  ({
    version: '1.0',
    metadata: { name: 'lamp', description: '' },
    scanDefaultMs: 20,
    rungs: [
      {
        id: 'r',
        title: '',
        condition: { id: 'c', type: 'contact', op: 'NC', ref: { area: 'X', index: 0 } },
        actions: [{ id: 'a', type: 'coil', op: 'OUT', target: { area: 'Y', index: 0 } }, ...more],
      },
    ],
  }) as unknown as PlcEngineProgram

async function lampPanel() {
  const plc = plcPanel('Plc3umrSprite', { H1: 'RedLightSprite' })
  plc.panel.wire('L', 'A1.COM1', 'A1.Y0', 'H1.1', 'H1.2', 'N')
  const scenes = new ControlManager(plc.panel.panel)
  const settle = async () => {
    // `wait` moves the clock without giving way to promises, so the snapshot is awaited first and
    // the 100 ms come after it.
    await scenes.snapshot()
    plc.panel.wait(100)
  }
  await plc.download(blinking())
  return { ...plc, scenes, settle }
}

test('a program that the kernel refuses is not kept; the one before it runs on', async () => {
  const { panel, download } = await lampPanel()
  // Kept as text, since a reference to the same data would change along with it and prove nothing.
  const kept = JSON.stringify(panel.device('A1').data)
  await expect(download(blinking({ id: 'b', type: 'fly' }))).rejects.toThrow('程序无法运行：不支持的指令')
  await expect(download(example('32-self-lock-siemens'))).rejects.toThrow('程序类型与此 PLC 不符')
  expect(JSON.stringify(panel.device('A1').data)).toBe(kept)
  // The lamp is lit by a running program with X0 off, so it also shows that the refused ones did
  // not stop the scans.
  expect(panel.wait(100).state('H1')).toBe('on')
})

test('a stored panel runs again; an undo leaves the program running; its switch stops it', async () => {
  const { panel, scenes, settle } = await lampPanel()
  await scenes.load(scenes.export())
  // Loading replaces the devices, so the lamp has to be looked up again and the one from before
  // must not be used.
  const [lamp] = [...panel.panel.devices()].filter(({ type }) => type === 'RedLightSprite')
  const lampState = async () => {
    await settle()
    return lamp!.state
  }
  // The stored PLC starts by itself and asynchronously, with no promise to await here, hence the
  // polling.
  await expect.poll(lampState).toBe('on')
  const plc = panel.panel.device(panel.device('A1').id)!
  const seen: string[] = []
  // The original method is kept and called with the same `this`, so the lamp works as before while
  // its state is noted after each settling.
  const { onCircuitSettled } = lamp!
  lamp!.onCircuitSettled = function (this: typeof lamp) {
    onCircuitSettled.call(this)
    seen.push(this!.state)
  }
  await scenes.edit('test', () => panel.panel.moveDevice(lamp!, { x: 0, y: 0 }))
  await scenes.undo()
  await settle()
  // The set must hold `on` and nothing else: a flicker would add `off`, and if the circuit had
  // never settled the set would be empty.
  expect(new Set(seen)).toEqual(new Set(['on']))

  const states: string[] = []
  // The values only name what each tap is expected to do. Both taps go to the same switch, which
  // turns over each time.
  for (const _ of ['stop', 'run']) {
    plc.onTap!(plc.record.taps!.runSwitch!)
    await settle()
    states.push(lamp!.state)
  }
  expect(states).toEqual(['off', 'on'])
})

test('whoever watches a PLC sees no states of a scan that is over once it stands still', async () => {
  const { panel, asked } = await lampPanel()
  // Looks at the newest of the two kinds of message only, because that is what the watcher has in
  // view in the end.
  const lastShown = () => asked.filter(({ type }) => /scanTrace|programUpdated/.test(type)).at(-1)?.type
  panel.tap('A1', 'monitor').wait(100)
  expect(lastShown()).toBe('plc:scanTrace')
  panel.unwire('N', 'A1.N').wait(500)
  // Without power the trace of the last scan must not stay in view, so the bare program has to be
  // sent after it.
  expect(lastShown()).toBe('plc:programUpdated')
  panel.wire('N', 'A1.N').wait(100)
  expect(lastShown()).toBe('plc:scanTrace')
})

test('a stored PLC that can not start says so', async () => {
  const { panel, scenes } = await lampPanel()
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // Fails once only, so it hits the start of the stored PLC. The spies are restored at the end
  // because they sit on objects shared with the other tests.
  const load = vi.spyOn(PlcKernelWasm.prototype, 'load').mockRejectedValueOnce(new Error('offline'))
  await scenes.load(scenes.export())
  await expect.poll(() => panel.toasts).toEqual(['PLC 未能启动，请检查网络后重新打开'])
  expect(log).toHaveBeenCalledOnce()
  for (const spy of [log, load]) spy.mockRestore()
})

test('a PLC that has left the panel scans no more', async () => {
  const { panel, scenes } = await lampPanel()
  await scenes.edit('test', () => panel.panel.removeDevice(panel.device('A1')))
  panel.wait(100)
  // A new transaction gets a new number, so an unchanged one means that the circuit was not run in
  // between.
  const runs = () => panel.panel.circuit.coordinator.getLastMetrics()!.transactionId
  const before = runs()
  // The elements are evaluated from the left, so the second passes before `runs()` is read.
  expect([panel.wait(1000).state('H1'), runs()]).toEqual(['off', before])
})

test('whoever watches a PLC, or picks a program for it, learns that it was deleted meanwhile', async () => {
  const { panel, asked } = await lampPanel()
  panel.tap('A1', 'monitor').tap('A1', 'download')
  // The callback is taken before the deletion, since afterwards the newest request is the one that
  // says the PLC is gone.
  const take = asked.at(-1)!.request.cb as (program: unknown) => Promise<void>
  // Not awaited on purpose: the next line expects the watcher to be told at once, not when the
  // promise resolves.
  void panel.panel.removeDevice(panel.device('A1'))
  expect(asked.at(-1)!.type).toBe('plc:gone')
  await expect(take(blinking())).rejects.toThrow('PLC 已不在面板上')
})

test('a PLC that is deleted while it starts never scans', async () => {
  const { panel, scenes } = await lampPanel()
  await scenes.load(scenes.export())
  // The PLC was the first device put on the panel and comes first here too. Nothing polls for its
  // start, so it is removed while that is still going on.
  const [plc] = panel.wait(100).panel.devices()
  await scenes.edit('test', () => panel.panel.removeDevice(plc!))
  // By then that of another panel has started, which was asked for later.
  await lampPanel()
  // The spy is set only now, so timers from before do not count. One request for a later call
  // would mean that the deleted PLC had begun to scan.
  const timer = vi.spyOn(panel.wait(100).clock, 'after')
  panel.wait(1000)
  expect(timer).not.toHaveBeenCalled()
})

/**
 * The input is on when it and the common lie at opposite poles, either way round. The same pole on
 * both, or a common at a mere input, leaves it off without a fault.
 */
const inputs: [common: string, input: string, lit: boolean, fault: string][] = [
  ['A1.0V', 'A1.24V', true, ''],
  ['A1.24V', 'A1.0V', true, ''],
  ['A1.24V', 'A1.24V', false, ''],
  ['A1.X1', 'A1.24V', false, ''],
  ['L', 'A1.24V', false, 'S/S 只能接 24VDC 电源'],
  ['A1.0V', 'L', false, 'X0 只能接 24VDC 信号'],
]
test.each(inputs)('common at %s and an input at %s', async (common, input, isOn, fault) => {
  const { panel, download } = plcPanel('Plc3umrSprite', { H1: 'RedLightSprite' })
  panel.wire('L', 'A1.COM1', 'A1.Y0', 'H1.1', 'H1.2', 'N', common, 'A1.S/S', input, 'A1.X0')
  await download(blinking())
  // The program's contact is normally closed, so a dark lamp means that the input is on.
  expect([panel.state('H1') === 'off', panel.wait(500).toasts]).toEqual([isOn, fault ? [fault] : []])
})

test.each(['E', 'N'])('%s serves inputs and outputs as the minus that is joined to it', async (bar) => {
  const { panel, download } = plcPanel('Plc2ST40Sprite', { H1: 'RedLightSprite' })
  // The bar is the only link between M and the minus terminals 1M and 2M, so input and output
  // depend on it being recognised as the minus.
  panel.wire('A1.M', bar, bar, 'A1.1M', 'A1.L+', 'A1.I0.0', 'A1.L+', 'A1.2L+', bar, 'A1.2M')
  await download(example('01-contact-no-out-siemens'))
  panel.wire('A1.Q0.0', 'H1.1', 'H1.2', bar).wait(100)
  expect([panel.state('H1'), panel.toasts]).toEqual(['on', onMains('Plc2ST40Sprite')])
  // Without that it is no 24 V.
  panel.unwire('A1.M', bar).wait(100)
  // The first toast, about the mains, came earlier and is skipped. Now the bar has no relation to
  // L+ any more, so both of the commons are reported.
  expect([panel.state('H1'), panel.toasts.slice(1)]).toEqual(['off', ['2M 仅支持 DC 24V 负极', '1M 只能接 24VDC 电源']])
})

test.each(['Plc3umrSprite', 'Plc2ST40Sprite'])('%s is dark while the mains are at its own 24 V', (type) => {
  const { panel } = plcPanel(type, { U1: 'SwitchPowerSprite' })
  const [live, plus, minus] = type === 'Plc3umrSprite' ? ['L', '24V', '0V'] : ['L1', 'L+', 'M']
  // Neither another supply on both poles nor a minus at neutral does any harm.
  panel.wire('L', 'U1.L', 'N', 'U1.N', `A1.${plus}`, 'U1.+V1', `A1.${minus}`, 'U1.-V1', `A1.${minus}`, 'N')
  expect([lampsOf(panel).length, panel.toasts]).toEqual([1, onMains(type)])
  panel.unwire(`A1.${minus}`, 'U1.-V1').unwire(`A1.${minus}`, 'N')
  for (const mark of [plus, minus]) {
    // Toasts pile up over the test, so each round looks only at those added after this count.
    const told = panel.toasts.length
    panel.wire(`A1.${live}`, `A1.${mark}`)
    expect([lampsOf(panel), panel.toasts.slice(told)]).toEqual([[], [`端子“${mark}”接到了主电源，PLC 已断电`]])
    // No wait is needed here: the PLC is back as soon as the wire is gone.
    expect(lampsOf(panel.unwire(`A1.${live}`, `A1.${mark}`))).toHaveLength(1)
  }
})

test.each([
  [0, 'off'],
  [500, 'on'],
])('after a power cut a lamp behind M%d is %s', async (index, after) => {
  const { panel, download } = plcPanel('Plc3umrSprite', { H1: 'RedLightSprite' })
  panel.wire('L', 'A1.COM1', 'A1.Y0', 'H1.1', 'H1.2', 'N', 'A1.0V', 'A1.S/S', 'A1.24V', 'A1.X0')
  const marker = { area: 'M', index }
  const rung = (id: string, ref: object, op: string, target: object) => ({
    id,
    title: '',
    condition: { id: `${id} c`, type: 'contact', op: 'NO', ref },
    actions: [{ id: `${id} a`, type: 'coil', op, target }],
  })
  // The first rung sets the marker and the second passes it to Y0, so the lamp shows the marker
  // even after X0 has gone off.
  const rungs = [rung('r1', { area: 'X', index: 0 }, 'SET', marker), rung('r2', marker, 'OUT', { area: 'Y', index: 0 })]
  await download({ ...blinking(), rungs })
  expect(panel.state('H1')).toBe('on')
  // X0 is opened along with the power cut, so after the restart nothing can set the marker again
  // and the lamp tells whether it was kept. M500 is, M0 is not.
  panel.unwire('A1.24V', 'A1.X0').unwire('N', 'A1.N').wait(100)
  expect(panel.state('H1')).toBe('off')
  expect(panel.wire('N', 'A1.N').wait(100).state('H1')).toBe(after)
})

test('an input reads the plus of another supply only once both have their minus in common', async () => {
  const { panel, download } = plcPanel('Plc3umrSprite', { U1: 'SwitchPowerSprite', H1: 'RedLightSprite' })
  panel.wire('L', 'A1.COM1', 'A1.Y0', 'H1.1', 'H1.2', 'N', 'L', 'U1.L', 'N', 'U1.N')
  panel.wire('A1.0V', 'A1.S/S', 'U1.+V1', 'A1.X0')
  await download(blinking())
  // The lamp works the other way round from the input: `on` means that X0 reads off, since the two
  // supplies have nothing in common yet.
  expect(panel.state('H1')).toBe('on')
  expect(panel.wire('A1.0V', 'U1.-V1').wait(100).state('H1')).toBe('off')
})

test('a listener hears of each scan and of what stops the program', async () => {
  const { panel, download, settle } = await lampPanel()
  const plc = plcOf(panel)
  const heard: RuntimeStatus[] = []
  plc.setRuntimeListener((status) => heard.push(status))
  // 60 ms at 20 ms a scan make three scans, hence three reports with consecutive cycles.
  panel.wait(60)
  const { cycle } = heard[0]!
  expect(heard.map((status) => status.cycle)).toEqual([cycle, cycle + 1, cycle + 2])
  expect(heard.at(-1)).toEqual(plc.getRuntimeStatus())
  expect(heard.at(-1)).toMatchObject({ running: true, scanMs: 20, outputChanges: [] })
  expect(heard.at(-1)!.outputs.filter(({ enabled }) => enabled)).toEqual([{ address: 'Y0', enabled: true }])

  panel.wire('A1.0V', 'A1.S/S', 'A1.24V', 'A1.X0').wait(20)
  // X0 opens the contact and Y0 falls. The list covers all 24 outputs, and an output's change is
  // given with its state before and after.
  expect(heard.find(({ outputChanges }) => outputChanges.length > 0)).toMatchObject({
    outputs: [{ address: 'Y0', enabled: false }, ...Array(23).fill({ enabled: false })],
    outputChanges: [{ ref: 'Y0', before: true, after: false }],
  })
  plc.onTap(plc.record.taps!.runSwitch!)
  await settle()
  expect(heard.at(-1)).toMatchObject({ running: false })
  await download(blinking())
  // A download does not override the switch: the PLC stays stopped, and the counting of cycles
  // begins at 0 again.
  expect(plc.getRuntimeStatus()).toMatchObject({ running: false, cycle: 0, outputChanges: [] })
})

/**
 * `pulses` holds addresses that must give a snapshot and `none` those that must not. Q1 and Q0.1
 * are two ways to write one output, whereas Q1.0 is output 8. The fx terminals are numbered in
 * octal, so input 8 is shown as X10.
 */
const readings: [type: string, entry: object, pulses: string[], none: string[]][] = [
  [
    'Plc2Sprite',
    { role: 'output', flatIndex: 5, group: 1, address: 'Q5', displayAddr: 'Q0.5' },
    ['Q0.0', 'Q1'],
    ['Q0.2', 'Q1.0', 'I0.0', 'Q'],
  ],
  [
    'Plc2ST40Sprite',
    { role: 'outputCom', flatIndex: -1, group: 0, address: '', displayAddr: '2M' },
    ['Q0.1', 'Q3'],
    ['Q0.2', 'Q0.9', 'QB0', 'Q10'],
  ],
  [
    'Plc3umrSprite',
    { role: 'input', flatIndex: 8, group: -1, address: 'X8', displayAddr: 'X10' },
    ['Y0', 'Y1'],
    ['Y2', 'X0', 'Y8'],
  ],
  ['Plc3umtSprite', { role: 'power', flatIndex: -1, address: '', displayAddr: '24V' }, ['Y2'], ['Y3', 'Y10']],
]
test.each(readings)('%s lists its terminals and knows its pulse outputs', (type, entry, pulses, none) => {
  const plc = plcOf(testPanel({ A1: type }))
  expect(plc.getPinList()).toContainEqual(expect.objectContaining(entry))
  // The list has to follow `pins` in order too, not just hold the same ones.
  expect(plc.getPinList().map(({ pin }) => pin)).toEqual(plc.pins)
  for (const address of pulses) expect(plc.getPulseOutputSnapshot(address)).toMatchObject({ address, count: 0 })
  for (const address of none) expect(plc.getPulseOutputSnapshot(address), address).toBeUndefined()
})
