/*
 * Plays hand movements on sheets and checks the wording, order, notes and patches of the steps
 * that come of them. `stepsOf` takes the sheet as it stands for the start and a copy on which the
 * hand has acted for the end, and gives both to `buildSchemaDebugFrames`. The sheet itself stays
 * where it was, so a test that needs a later situation must press, tap or trip on it between two
 * calls. The last two tests also apply the patches to a sheet, forwards and then in reverse order,
 * and compare what it shows.
 */
import { expect, test } from 'vitest'
import { isInConflict, propagatePower } from '#view/schematic/circuit/live-circuit.ts'
import { applyRendererPatch } from '#view/schematic/circuit/patch.ts'
import { sheetLoadResults } from '#view/schematic/circuit/sheet.ts'
import { UNSETTLED } from '#view/schematic/circuit/simulate.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { CIRCUITS, TEMPLATES } from '#view/schematic/testing/circuits.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { buildSchemaDebugFrames, canBuildSteps, type StepFrame } from './index.ts'

/** The steps of what a hand does to a sheet; a button is let go again at their end. */
function stepsOf(sheet: TestSheet, act: (sheet: TestSheet) => void, held?: string): StepFrame[] {
  const baseline = sheet.export()
  const initialLoadResults = sheetLoadResults(sheet)
  const hand = new TestSheet(baseline)
  // With `run` stubbed out, acting on the copy does not settle the circuit: its export holds what
  // the hand moved, and how coils and loads answer is left for the steps to work out.
  hand.run = () => true
  act(hand)
  return buildSchemaDebugFrames(baseline, hand.export(), {
    initialLoadResults,
    autoReleaseDeviceIds: held ? [held] : [],
  })
}

const details = (frames: StepFrame[]) => frames.map(({ detail }) => detail)

test('a starter pulls in step by step and holds itself', () => {
  const sheet = new TestSheet(CIRCUITS.selfHold())
  sheet.press('QF1')
  expect(details(stepsOf(sheet, (hand) => hand.press('SB2'), 'switch:SB2'))).toEqual([
    'SB2 按下',
    'KM1 线圈得电',
    'KM1 常开触点后闭合',
    'KM1 主触点闭合',
    'M1 正转、HL1 点亮',
    'SB2 复位',
    '动作演示完成',
  ])
  // The press above happened on a copy, so KM1 is still off here. It has to be in before the trip
  // can make it drop.
  sheet.tap('SB2')
  expect(details(stepsOf(sheet, (hand) => hand.trip('FR1')))).toEqual([
    'FR1 过载动作',
    'KM1 线圈失电，常开触点与主触点先断开',
    'M1 停机、HL1 熄灭',
    '动作演示完成',
  ])
  // An act that moves nothing gives one frame with a text of its own, neither an empty list nor
  // the closing step of a finished run.
  expect(details(stepsOf(sheet, () => {}))).toEqual(['当前回路暂无动作'])
})

test('a contactor that a hand pushes in closes its contacts first, and its coil holds it', () => {
  const sheet = new TestSheet(CIRCUITS.selfHold())
  const push = () => details(stepsOf(sheet, (hand) => hand.press('KM1'), 'contactor:KM1'))
  expect(push()).toEqual(['KM1 按下', 'KM1 复位', '动作演示完成'])
  sheet.press('QF1')
  // The hand has closed the contacts already, so coil, motor and lamp answer together in one step.
  // Nothing drops out after the release, because the coil now holds the contactor.
  expect(push()).toEqual(['KM1 按下', 'KM1 线圈得电、M1 正转、HL1 点亮', 'KM1 复位', '动作演示完成'])
})

test('star goes over to delta in the order in which the contacts move', () => {
  const sheet = new TestSheet(CIRCUITS.starDelta())
  sheet.press('QF1')
  sheet.tap('SB2')
  // Opening contacts come before closing ones at each change: KM3 must have dropped and closed its
  // normally closed contact before KM2 pulls in.
  expect(details(stepsOf(sheet, (hand) => hand.elapse('KT1')))).toEqual([
    'KT1 计时结束',
    'KT1 通电延时常闭触点断开',
    'KT1 通电延时常开触点闭合',
    'KM3 线圈失电，主触点先断开',
    'KM3 常闭触点后闭合',
    'KM2 线圈得电，常闭触点先断开',
    'KM2 主触点闭合',
    'M1 角接正转',
    '动作演示完成',
  ])
})

test('of two contactors that lock each other out the steps show one', () => {
  const scene = buildScene(
    { SB1: 'switch_self_lock_no', 'KM2 nc': 'contact_nc', KM1: 'coil', 'KM1 nc': 'contact_nc', KM2: 'coil' },
    'L - SB1.1\nSB1.2 - KM2 nc.1 - KM1 nc.1\nKM2 nc.2 - KM1.1\nKM1 nc.2 - KM2.1\nKM1.2 - N - KM2.2',
  )
  // When SB1 is pressed, each coil finds the other's contact still closed. The steps must show KM1
  // winning, without KM2 pulling in and dropping out again.
  expect(details(stepsOf(new TestSheet(scene), (hand) => hand.press('SB1')))).toEqual([
    'SB1 按下',
    'KM1 线圈得电，常闭触点先断开',
    '动作演示完成',
  ])
})

test('of a button that does nothing the last step says what keeps the coil off', () => {
  const noteOf = (sheet: TestSheet, button: string) => {
    const frames = stepsOf(sheet, (hand) => hand.press(button), `switch:${button}`)
    expect(details(frames)).toEqual([`${button} 按下`, `${button} 复位`, '动作演示完成'])
    return frames.at(-1)!.note
  }
  const sheet = new TestSheet(CIRCUITS.reversing())
  expect(noteOf(sheet, 'SB2')).toBe('QF1 未合闸，KM1 线圈不能得电')
  sheet.press('QF1')
  sheet.tap('SB2')
  expect(noteOf(sheet, 'SB3')).toBe('KM1 常闭触点断开，KM2 线圈不能得电')
  // KM1 is in already, so nothing keeps its coil off and there is nothing to note.
  expect(noteOf(sheet, 'SB2')).toBeUndefined()
  sheet.trip('FR1')
  expect(noteOf(sheet, 'SB3')).toBe('FR1 常闭触点断开，KM2 线圈不能得电')
})

test('of a contactor that chatters the last step says so, also when its button is let go again', () => {
  // The coil is fed through its own normally closed contact: pulling in cuts it off, dropping out
  // feeds it again. The first switch stays pressed; the second is let go at the end, and the note
  // must outlast that.
  for (const [type, held] of [['switch_self_lock_no'], ['button_no', 'switch:SB1']] as const) {
    const scene = buildScene(
      { SB1: type, 'KM1 nc': 'contact_nc', KM1: 'coil' },
      'L - SB1.1\nSB1.2 - KM1 nc.1\nKM1 nc.2 - KM1.1\nKM1.2 - N',
    )
    const frames = stepsOf(new TestSheet(scene), (hand) => hand.press('SB1'), held)
    expect(frames.at(-1)!.note).toBe(UNSETTLED)
  }
})

test('a changeover passes through its open middle', () => {
  const scene = buildScene(
    { SA1: 'configurable_change_over_switch', SB1: 'reset_button', HL1: 'lamp', HL2: 'lamp' },
    `L - SA1.1 - SB1.1 - SB1.3
     SA1.2 - HL1.1
     SB1.4 - HL2.1
     N - HL1.2 - HL2.2`,
  )
  const sheet = new TestSheet(scene)
  const turn = (hand: TestSheet) => {
    hand.symbols.get('SA1')!.switchPosition = 1
  }
  expect(details(stepsOf(sheet, turn))).toEqual(['SA1 触点断开', 'SA1 切到档位 1', 'HL1 点亮', '动作演示完成'])
  // HL2 goes out between the break and the press, so the open middle is settled before the other
  // side closes.
  expect(details(stepsOf(sheet, (hand) => hand.press('SB1')))).toEqual([
    'SB1 触点断开',
    'HL2 熄灭',
    'SB1 按下',
    '动作演示完成',
  ])
})

test('a contactor behind a transformer stays in while something else is stepped', () => {
  const scene = buildScene(
    {
      X1: 'single_phase_transformer',
      SB1: 'button_no',
      'KM1 no': 'contact_no',
      KM1: 'coil',
      SB2: 'reset_button',
      HL1: 'lamp',
    },
    `L - X1.1 - SB2.1
     N - X1.2 - HL1.2
     X1.3 - SB1.1 - KM1 no.1
     SB1.2 - KM1 no.2 - KM1.1
     KM1.2 - X1.4
     SB2.2 - HL1.1`,
  )
  const sheet = new TestSheet(scene)
  sheet.tap('SB1')
  // After the tap KM1 is held by its own contact on the secondary side alone. Its absence from
  // these steps shows that its state is carried through the solve of the open middle.
  expect(details(stepsOf(sheet, (hand) => hand.press('SB2')))).toEqual([
    'SB2 触点断开',
    'SB2 按下',
    'HL1 点亮',
    '动作演示完成',
  ])
})

test('a step back brings back the marks of a short circuit that the step has ended', () => {
  const sheet = new TestSheet(
    buildScene({ SB1: 'button_nc', HL1: 'lamp' }, 'L1 - SB1.1\nL2 - SB1.2 - HL1.1\nN - HL1.2'),
  )
  const marked = () => sheet.pinManager.getAll().filter(isInConflict).length
  const before = marked()
  const frames = stepsOf(sheet, (hand) => hand.press('SB1'))
  // Power is not propagated afterwards, so the conflict marks have to come from the patches
  // themselves.
  for (const { patch } of frames) applyRendererPatch(sheet, patch)
  // The first value guards against a scene without a short circuit, in which the rest would hold
  // for nothing.
  expect([before > 0, marked()]).toEqual([true, 0])
  for (const { reversePatch } of frames.toReversed()) applyRendererPatch(sheet, reversePatch)
  expect(marked()).toBe(before)
})

/** Everything that a sheet shows. */
const shown = (sheet: TestSheet) => ({
  powers: sheet.pinManager
    .getAll()
    .map(({ id, powers, allowPowerConflict }) => `${id} ${powers} ${allowPowerConflict}`),
  loads: [...sheet.symbols.values()].map(({ loadResult }) => loadResult),
  devices: sheet.deviceRegistry.export(),
})

test('steps lead to where the circuit settles by itself, and all the way back', () => {
  for (const [name, build] of Object.entries({ ...CIRCUITS, ...TEMPLATES })) {
    const sheet = new TestSheet(build())
    expect(canBuildSteps(sheet.symbols.values())).toBe(true)
    const acts = sheet.deviceRegistry.getAll().map(({ tagName, deviceType }) => (on: TestSheet) => {
      if (deviceType === 'overload') on.trip(tagName)
      else if (deviceType === 'timer') on.elapse(tagName)
      else on.set(tagName, true)
    })
    for (const act of acts) {
      const frames = stepsOf(sheet, act)
      const before = shown(sheet)
      const settled = new TestSheet(sheet.export())
      // Both ways must begin with the same load results, or the comparison below could differ for
      // reasons that have nothing to do with the steps.
      for (const [id, result] of sheetLoadResults(sheet)) settled.symbols.get(id)!.loadResult = result
      act(settled)

      for (const { patch } of frames) {
        applyRendererPatch(sheet, patch)
        propagatePower(sheet)
      }
      expect(shown(sheet), name).toEqual(shown(settled))
      for (const { reversePatch } of frames.toReversed()) {
        applyRendererPatch(sheet, reversePatch)
        propagatePower(sheet)
      }
      expect(shown(sheet), name).toEqual(before)
      // Does the act for good, so the next device is tried on the situation that the earlier ones
      // have left.
      act(sheet)
    }
  }
})
