// Step sequences: markers that hand the sequence on. Moves wait for the end of the scan, so that every rung of a scan
// sees the same active steps.
import { allocate } from './arena'
import { Device } from './devices'
import * as json from './json-writer'
import { Action } from './program'

/** A marker that the program uses as a step. */
@unmanaged
class Step {
  marker: Device
  initial: bool
  last: bool
  next: Step | null
}

@unmanaged
class Transition {
  from: Device
  to: Device
  /** Of several ways out of one step, the lowest goes first. */
  priority: i32
  /** Asked for in this scan, and done at its end. */
  asked: bool
  taken: bool
  next: Transition | null
}

let steps: Step | null = null
let transitions: Transition | null = null

export function clearSteps(): void {
  steps = null
  transitions = null
}

function know(marker: Device): Step {
  let last: Step | null = null
  for (let step: Step | null = steps; step; step = step!.next) {
    if (step.marker.at == marker.at) return step
    last = step
  }
  const made = changetype<Step>(allocate(offsetof<Step>()))
  made.marker = marker
  if (last) last.next = made
  else steps = made
  return made
}

export function planStart(action: Action): void {
  know(action.target).initial = true
}

export function planEnd(action: Action): void {
  know(action.target).last = true
}

/** Kept in the order in which they go. */
export function planTransition(action: Action): void {
  if (!action.left.isBit || !action.target.isBit) return
  know(action.left)
  know(action.target)
  const made = changetype<Transition>(allocate(offsetof<Transition>()))
  made.from = action.left
  made.to = action.target
  made.priority = action.amount
  action.transition = changetype<usize>(made)
  let before: Transition | null = null
  let after = transitions
  while (after && after.priority <= made.priority) {
    before = after
    after = after.next
  }
  made.next = after
  if (before) before.next = made
  else transitions = made
}

export function startSequence(action: Action, power: bool): void {
  if (action.rises(power)) action.target.on = true
}

export function endStep(action: Action, power: bool): void {
  if (power) action.target.on = false
}

export function leaveStep(action: Action, power: bool): void {
  if (power && action.transition && action.left.on) changetype<Transition>(action.transition).asked = true
}

/** First all steps that are left go off, then those that follow go on. */
export function moveSteps(): void {
  for (let move: Transition | null = transitions; move; move = move!.next) {
    move.taken = move.asked && move.from.on
    move.asked = false
    if (move.taken) move.from.on = false
  }
  for (let move: Transition | null = transitions; move; move = move!.next) if (move.taken) move.to.on = true
}

export function writeTransitions(): void {
  json.key('stepTransitions')
  json.openList()
  for (let move: Transition | null = transitions; move; move = move!.next) if (move.taken) writeMove(move)
  json.closeList()
}

function writeMove(move: Transition): void {
  json.openRecord()
  json.key('current')
  json.deviceText('M', move.from.index)
  json.key('next')
  json.deviceText('M', move.to.index)
  json.closeRecord()
}

export function writeSequence(): void {
  json.key('sequenceSnapshot')
  json.openRecord()
  writeSteps('knownSteps', (_step: Step) => true)
  writeSteps('activeSteps', (step: Step) => step.marker.on)
  writeSteps('initSteps', (step: Step) => step.initial)
  writeSteps('endSteps', (step: Step) => step.last)
  json.key('transitions')
  json.openList()
  for (let move: Transition | null = transitions; move; move = move!.next) writeMove(move)
  json.closeList()
  json.closeRecord()
}

function writeSteps(name: string, belongs: (step: Step) => bool): void {
  json.key(name)
  json.openList()
  for (let step: Step | null = steps; step; step = step!.next) {
    if (belongs(step)) json.deviceText('M', step.marker.index)
  }
  json.closeList()
}
