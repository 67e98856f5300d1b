/*
 * Works out what happens, one step after the other, between two scenes. `stepThrough` compares
 * them for what hands have moved, solves the new scene, and first solves an open middle if a
 * contact has to break before it makes. After each solve `reactions` turns the differences in
 * coils, contacts and loads into steps, ordered by the solver pass in which they settle. Steps go
 * onto one shared array whose length numbers their ids, so they must be appended in the order in
 * which they are shown. The returned state can serve as the start of the next transition.
 */
import { isSameResult } from '#view/schematic/circuit/load-result.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord, SceneJson } from '#view/schematic/model/scene-json.ts'
import {
  activityOf,
  deviceLabel,
  formatInputStepLabel,
  formatLoadStepLabel,
  formatSwitchPositionLabel,
  isChangeOver,
  positionOf,
  symbolLabel,
} from './describe.ts'
import { coilSteps, delaySteps, devicePatch, elapsedStep, withState } from './device-steps.ts'
import { emptyPatch, joinSteps, mergePatches, type Step } from './frame.ts'
import { isClockEdge, isDelayed, loadOf, SceneIndex, type Solved, settledAt, solve, timerActions } from './solve.ts'

/** Appends the steps that lead from a settled circuit to the next, which it returns. */
export function stepThrough(steps: Step[], fromScene: SceneJson, start: Solved, toScene: SceneJson): Solved {
  const [from, to] = [new SceneIndex(fromScene), new SceneIndex(toScene)]
  const actions = timerActions(from, to)
  // A symbol that the old scene lacks has no earlier position to compare and counts as not turned.
  const turned = to.scene.symbols.filter((symbol) => {
    const before = from.symbols.get(symbol.id)
    return before && positionIn(from, before.id) !== positionIn(to, symbol.id)
  })
  // Compares with the solved start, not with the old scene. A missing device or field counts as
  // false, so a first press is noticed.
  const inputs = to.scene.devices.filter((device) => {
    const { input } = to.steppingOf(device)
    return input && Boolean(start.devices.get(device.deviceId)?.state[input]) !== device.state[input]
  })

  const turning = turned.filter(isChangeOver)
  const crossing = inputs.filter((device) => to.steppingOf(device).breaksFirst)
  let before = start
  if (turning.length + crossing.length > 0) {
    const ids = new Set(turning.map(({ id }) => id))
    // The middle is built on the new scene: what else has moved is already in place there, and the
    // turning symbols alone touch neither side.
    const middleScene: SceneJson = {
      ...toScene,
      symbols: toScene.symbols.map((symbol) =>
        ids.has(symbol.id) ? { ...symbol, switchTransitionState: 'middle' } : symbol,
      ),
    }
    // Timer actions are held back here. A timer that runs out does so in the final solve, so its
    // contacts can't move while a switch is still between its sides.
    before = solve(middleScene, {
      initialLoadResults: start.result.loadResults,
      deviceStateOverrides: carriedStates(start, to, new Set(crossing.map(({ deviceId }) => deviceId))),
    })
    for (const symbol of turning)
      steps.push({
        id: `${symbol.id}:symbol-input-middle:${steps.length}`,
        title: symbolLabel(symbol),
        detail: `${symbolLabel(symbol)} 触点断开`,
        kind: 'input_action',
        affectedSymbolIds: [symbol.id],
        affectedDeviceIds: [],
        patch: emptyPatch(),
      })
    for (const device of crossing)
      steps.push(
        inputStep(withState(device, { transitionState: 'middle' }), to, 'input-middle', '触点断开', steps.length),
      )
    reactions(steps, start, before, to, new Map())
  }

  // After a middle, the devices go on from where it left them; a contactor that dropped out there
  // must not start as pulled in. Without a middle, the states in `toScene` serve as they are.
  const final = solve(toScene, {
    initialLoadResults: before.result.loadResults,
    timerActions: actions,
    ...(before !== start && { deviceStateOverrides: carriedStates(before, to, new Set()) }),
  })
  // Change-over switches appear here a second time: the earlier step opened them, this one names
  // the position they reach. Other switches get this step alone.
  for (const symbol of turned)
    steps.push({
      id: `${symbol.id}:symbol-input:${steps.length}`,
      title: symbolLabel(symbol),
      detail: `${symbolLabel(symbol)} 切到${formatSwitchPositionLabel(symbol.symbolType, positionIn(to, symbol.id)!)}`,
      kind: 'input_action',
      affectedSymbolIds: [symbol.id],
      affectedDeviceIds: [],
      patch: emptyPatch(),
    })
  for (const device of inputs) steps.push(inputStep(device, to, 'input', formatInputStepLabel(device), steps.length))
  reactions(steps, before, final, to, actions)
  return final
}

function positionIn(index: SceneIndex, symbolId: string) {
  const symbol = index.symbols.get(symbolId)!
  return positionOf(symbol, symbol.deviceId ? index.devices.get(symbol.deviceId) : undefined)
}

/** Devices go on from where they are; what hands moved stands as in the new scene, or between its two sides. */
function carriedStates({ devices }: Solved, to: SceneIndex, crossing: ReadonlySet<string>): Map<string, DeviceState> {
  // Coils and contacts come from the last solve, `manualState` and `tripped` from the new scene.
  // `transitionState` is written each time: the call for the final solve passes an empty set and
  // so ends the middle.
  return new Map(
    to.scene.devices.map(({ deviceId, state }) => {
      const { manualState, tripped } = state
      const transitionState = crossing.has(deviceId) ? 'middle' : null
      return [deviceId, { ...(devices.get(deviceId)?.state ?? state), manualState, tripped, transitionState }]
    }),
  )
}

function inputStep(device: DeviceRecord, index: SceneIndex, id: string, text: string, number: number): Step {
  return {
    id: `${device.deviceId}:${id}:${number}`,
    title: deviceLabel(device),
    detail: `${deviceLabel(device)} ${text}`,
    kind: 'input_action',
    affectedSymbolIds: index.symbolsOf(device.deviceId).map((symbol) => symbol.id),
    affectedDeviceIds: [device.deviceId],
    patch: devicePatch(device, index),
  }
}

/** Steps that happen one after the other, with the pass of the solve in which they begin. */
interface Timed {
  pass: number
  steps: Step[]
}

/** What no pass shows in its final state comes last. */
const NEVER = Number.POSITIVE_INFINITY

/** Appends how coils, contacts, timers and loads answer on the way from one settled circuit to the next. */
function reactions(steps: Step[], from: Solved, to: Solved, index: SceneIndex, actions: ReadonlyMap<string, boolean>) {
  // A timer that runs out comes before all other reactions, since its contacts set them off.
  // Actions that change nothing, or that no delayed contact would show, are passed over.
  for (const [deviceId, delayed] of actions) {
    const [target, before] = [index.devices.get(deviceId)!, from.devices.get(deviceId)]
    if (!hasDelayContacts(index, target) || !isClockEdge(target, isDelayed(before), delayed)) continue
    // Uses the state from before, so that the end of the countdown is shown while the delayed
    // contacts have yet to move.
    steps.push(elapsedStep(before ?? target, index, steps.length))
    steps.push(...delaySteps(withState(target, { delayedEnergized: delayed }), index, steps.length))
  }

  const coils = coilSequences(steps.length, from, to, index, actions)
  const loads = loadSteps(steps.length, from, to, index)
  const passes = new Set([...coils.now, ...coils.later, ...loads].map(({ pass }) => pass))
  const batches: Step[][] = []
  // Without a comparator the numbers would sort as text, 10 before 2. As the set holds NEVER at
  // most once, the subtraction never meets two infinities.
  for (const pass of [...passes].sort((a, b) => a - b)) {
    const here = (timed: Timed) => timed.pass === pass
    const moving = coils.now.filter(here)
    // What settles in the same pass shares one step: a motor and a lamp behind the same contactor
    // start together. Of a coil only its first step belongs here; its contacts follow singly
    // below.
    const together = [...moving, ...loads.filter(here)].map((timed) => timed.steps[0]!)
    if (pass === NEVER) batches.push(...together.map((step) => [step]))
    else if (together.length > 0) batches.push(together)
    const after = [
      ...moving.flatMap((timed) => timed.steps.slice(1)),
      ...coils.later.filter(here).flatMap((timed) => timed.steps),
    ]
    batches.push(...after.map((step) => [step]))
  }
  steps.push(...holdBetween(batches, steps.length))
}

/** A device that has not finished stays as its last step left it while others move. */
function holdBetween(batches: readonly Step[][], number: number): Step[] {
  // Later entries overwrite earlier ones, which leaves the index of the last batch that touches
  // the device.
  const lastOf = new Map(
    batches.flatMap((batch, i) => batch.flatMap((step) => step.affectedDeviceIds.map((id) => [id, i]))),
  )
  const held = new Map<string, Step>()
  // With KM1 in batches 0 and 2 and KM2 in batch 1, the patch of batch 1 also carries KM1's from
  // batch 0. Batch 2 drops that before merging and holds nothing afterwards, as KM1 is finished.
  return batches.map((batch, i) => {
    for (const step of batch) for (const id of step.affectedDeviceIds) held.delete(id)
    const step = joinSteps(batch, number + i)
    const patch = mergePatches([...[...held.values()].map((other) => other.patch), step.patch])
    for (const own of batch) for (const id of own.affectedDeviceIds) if (lastOf.get(id)! > i) held.set(id, own)
    return { ...step, patch }
  })
}

function hasDelayContacts(index: SceneIndex, device: DeviceRecord): boolean {
  const { contacts } = index.steppingOf(device)
  return contacts.has('device.timeDelayNoClosed') || contacts.has('device.timeDelayNcClosed')
}

/** How every coil that changed moves its contacts: at once, and what follows only passes later. */
function coilSequences(
  number: number,
  from: Solved,
  to: Solved,
  index: SceneIndex,
  actions: ReadonlyMap<string, boolean>,
): { now: Timed[]; later: Timed[] } {
  const now: Timed[] = []
  const later: Timed[] = []
  for (const device of to.result.devices) {
    const { deviceId, state } = device
    const before = from.devices.get(deviceId)
    const action = actions.get(deviceId)
    // If the clock moved the delayed contacts, `reactions` has shown it already. Counting from the
    // action's value keeps those steps from appearing twice.
    const ranOut = action !== undefined && isClockEdge(device, isDelayed(before), action)
    const delayed = ranOut ? action : isDelayed(before)
    const delay =
      hasDelayContacts(index, device) && delayed !== isDelayed(device) ? delaySteps(device, index, number) : []
    // Without a change of the coil there is no pass to tie the delayed contacts to, so they go
    // last.
    if (!index.steppingOf(device).hasCoil || Boolean(before?.state.coilEnergized) === state.coilEnergized) {
      if (delay.length > 0) now.push({ pass: NEVER, steps: delay })
      continue
    }
    const pass = settledAt(to, ({ states }) => states.get(deviceId)?.coilEnergized === state.coilEnergized)
    // The delayed contacts are kept at their old state here, or they would move along with the
    // coil instead of in the `delay` steps.
    const steps = coilSteps(
      withState(device, { delayedEnergized: delayed }),
      index,
      delayed !== isDelayed(device),
      number,
    )
    // Searches from the coil's own pass on, so the contacts can't be placed ahead of the coil that
    // moves them.
    const closing = settledAt(
      to,
      ({ states }, i) => i >= pass && states.get(deviceId)?.derivedContacts.ncClosed === state.derivedContacts.ncClosed,
    )
    // Normally closed contacts close behind the others: what they feed must not come before them.
    const isLate = !state.coilEnergized && steps.length > 1 && closing > pass
    // For KM3 dropping out, "线圈失电，主触点先断开" stays in this pass and "常闭触点后闭合" moves to the pass in
    // which the contact closes.
    now.push({ pass, steps: [...(isLate ? steps.slice(0, 1) : steps), ...delay] })
    if (isLate) later.push({ pass: closing, steps: steps.slice(1) })
  }
  return { now, later }
}

/** A step for every lamp, motor and sounder that shows something else. */
function loadSteps(number: number, from: Solved, to: Solved, index: SceneIndex): Timed[] {
  const timed: Timed[] = []
  for (const [symbolId, result] of to.result.loadResults) {
    const symbol = index.symbols.get(symbolId)!
    const { symbolType } = symbol
    const activity = activityOf(symbolType, result)
    if (!activity || isSameResult(loadOf(from, symbolId), result)) continue
    // The result may differ in its details while the load visibly does the same; that is no step.
    if (activity === activityOf(symbolType, loadOf(from, symbolId))) continue
    timed.push({
      pass: settledAt(to, ({ loadResults }) => activityOf(symbolType, loadResults.get(symbolId)) === activity),
      steps: [
        {
          id: `${symbolId}:load:${number + timed.length}`,
          title: symbolLabel(symbol),
          detail: `${symbolLabel(symbol)} ${formatLoadStepLabel(symbolType, result)}`,
          kind: 'load_result',
          affectedSymbolIds: [symbolId],
          affectedDeviceIds: [],
          patch: { ...emptyPatch(), loadResults: new Map([[symbolId, result]]) },
        },
      ],
    })
  }
  return timed
}
