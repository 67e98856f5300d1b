/*
 * Runs the driver together with a motor or a slide on a simulated panel, and checks the judgement
 * of winding ends as a plain function. The pulse tests wire the parts, set a running pulse count
 * on the L pin, let polling time pass and then read states and status texts. Counts are totals
 * since the start, not increments.
 */
import { expect, test } from 'vitest'
import type { TextNode } from '#view/canvas/index.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { checkStepperPhaseWiring, type Winding } from './stepper-wiring.ts'

const drive = (type: string, ...more: string[]) =>
  testPanel({ G1: 'SwitchPowerSprite', U1: 'StepperDriverSprite', M1: type })
    .wire('L', 'G1.L', 'N', 'G1.N', 'G1.+V1', 'U1.VCC', 'G1.-V1', 'U1.GND', 'G1.+V2', 'U1.PUL+', 'G1.-V2', 'U1.PUL-')
    .wire('U1.A+', 'M1.A+', 'U1.A-', 'M1.A-', 'U1.B+', 'M1.B+', 'U1.B-', 'M1.B-', ...more)
    .wait(100)

/** The sender of the pulses keeps a running count, which comes with its potential. */
function pulse(panel: ReturnType<typeof drive>, count: number) {
  panel.pin('L').pulseSignal = count
  // 200 ms leaves room for two polls of 80 ms but stays below the driver's 250 ms standstill
  // limit, so a moved motor still reads as running.
  return panel.wire().wait(200)
}

const textsOf = (panel: ReturnType<typeof drive>, name: string) =>
  panel.device(name).node.children.flatMap((child) => ('text' in child ? (child as TextNode).text.split('\n') : []))

test('a stepper motor turns by the pulses that its driver gets', () => {
  const panel = drive('StepperMotorSprite')
  expect([panel.states('U1', 'M1'), textsOf(panel, 'U1')]).toEqual([
    ['idle', 'idle'],
    ['细分:32 脉冲:6400', '电流:3.5A 峰值:4A'],
  ])
  // With all switches off a turn takes 6400 pulses, so 1600 make a quarter turn.
  expect([pulse(panel, 1600).states('U1', 'M1'), textsOf(panel, 'M1')[0]]).toEqual([
    ['run', 'run'],
    expect.stringMatching(/^90° 0\.25圈/),
  ])
  expect([panel.wait(300).states('U1', 'M1'), textsOf(panel, 'M1')]).toEqual([['idle', 'idle'], ['90° 0.25圈 0rpm']])
  panel.unwire('U1.B-', 'M1.B-')
  expect([panel.states('U1', 'M1'), textsOf(panel, 'M1')]).toEqual([['alarm', 'alarm'], ['未连接驱动器']])
})

test('the small switches set how many pulses make a turn', () => {
  const panel = drive('StepperMotorSprite')
  const driver = panel.device('U1')
  // x 83 falls on lever 5 and x 73 on lever 4, counted from the left; the driver counts from the
  // right, so switches 0 and 1 go on: 200 pulses a turn.
  for (const x of [83, 73]) driver.onTap!({ x, y: 5 })
  expect(driver.data.dipSwitches).toEqual([true, true, false, false, false, false])
  pulse(panel, 100)
  expect(textsOf(panel, 'M1')[0]).toMatch(/^180° 0\.50圈/)
})

test('a slide runs from home to its end, where the sensor answers with 0 V', () => {
  const panel = drive('StepperSlideSprite', 'G1.+V1', 'M1.L24', 'G1.-V1', 'M1.L0')
  expect(textsOf(panel, 'M1')).toEqual(['位置 0.0mm', '速度 0.0mm/s', '光电 原点'])
  expect(panel.code('M1.L-')).toBe(2)
  // 30 turns at 5 mm would be 150 mm, but home lies only 110 mm from the left end, where the
  // carriage stops.
  pulse(panel, 6400 * 30)
  expect(textsOf(panel, 'M1').filter((line) => !line.startsWith('速度'))).toEqual(['位置 -110.0mm', '光电 左限'])
  expect(panel.code('M1.L-')).toBe(0)
})

const mappings: [Winding[], string][] = [
  [['A+', 'A-', 'B+', 'B-'], '1'],
  [['A-', 'A+', 'B+', 'B-'], '-1'],
  [['B+', 'B-', 'A+', 'A-'], '-1'],
  [['B+', 'B-', 'A-', 'A+'], '1'],
  [['A+', 'B-', 'B+', 'B-'], 'duplicate phase terminal'],
  [['A+', 'B-', 'B+', 'A-'], 'A winding crossed'],
]
test.each(mappings)('windings on %j: %s', (ends, answer) => {
  const wiring = checkStepperPhaseWiring(ends)
  expect(wiring.ok ? `${wiring.phaseDirection}` : wiring.reason).toBe(answer)
})

// The carriage starts at home, so the supplied sensor joins its output, here on a plus, to 0 V.
test('a slide whose sensor is wired to the plus of its own supply says so and comes to rest', () => {
  const panel = testPanel({ G1: 'SwitchPowerSprite', SL: 'StepperSlideSprite' })
  panel.wire('L', 'G1.L', 'N', 'G1.N', 'G1.+V1', 'SL.H24', 'G1.-V1', 'SL.H0', 'G1.+V2', 'SL.HOME')
  expect(panel.runsIn(1000)).toBe(0)
  expect(panel.toasts).toContain('电路状态未稳定，请检查互锁或循环控制')
})
