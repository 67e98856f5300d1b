// The step graph of a program: one start, no step that can't be reached, no end that isn't declared.
import { formatOperandAddress } from '#plc/address.ts'
import type { DeviceRef, EngineAction } from '#plc/types.ts'
import { MESSAGES } from './messages.ts'

interface Transition {
  current: string
  next: string
  priority?: number
  path: string
}
interface Boundary {
  target: string
  path: string
}

export const formatAddressKey = (ref: DeviceRef) => formatOperandAddress(String(ref.area), ref.index)

/** Gathers the step actions of a program while its checks walk through it. */
export class StepCollector {
  readonly steps: Transition[] = []
  readonly inits: Boundary[] = []
  readonly ends: Boundary[] = []

  add(action: EngineAction, actionsPath: string) {
    const path = `${actionsPath}(${action.id})`
    const { type, current, next, priority } = action
    if (type === 'step' && current && next) {
      this.steps.push({ current: formatAddressKey(current), next: formatAddressKey(next), priority, path })
    }
    const boundaries = { stepInit: this.inits, stepEnd: this.ends }
    if ((type === 'stepInit' || type === 'stepEnd') && action.target) {
      boundaries[type].push({ target: formatAddressKey(action.target as DeviceRef), path })
    }
  }
}

const groupBy = <Item>(items: Item[], key: (item: Item) => string) => {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const group = groups.get(key(item))
    if (group) group.push(item)
    else groups.set(key(item), [item])
  }
  return groups
}

function validateStepPriorities(
  transitions: readonly Pick<Transition, 'path' | 'priority'>[],
  group: string,
  errors: string[],
) {
  const seen = new Map<number, string>()
  for (const { path, priority } of transitions) {
    if (priority === undefined) {
      errors.push(MESSAGES.noPriority.text({ path, group }))
      continue
    }
    const other = seen.get(priority)
    if (other === undefined) seen.set(priority, path)
    else errors.push(MESSAGES.samePriority.text({ path, other, group, priority }))
  }
}

/** Only where a step has several ways out, or in, does their order matter. */
function validateForks(transitions: Transition[], errors: string[]) {
  const distinct = (group: Transition[], key: 'current' | 'next') => new Set(group.map((step) => step[key])).size
  for (const [step, group] of groupBy(transitions, ({ current }) => current)) {
    if (distinct(group, 'next') > 1) validateStepPriorities(group, `${step} 的分支步迁移`, errors)
  }
  for (const [step, group] of groupBy(transitions, ({ next }) => next)) {
    if (distinct(group, 'current') > 1) validateStepPriorities(group, `流向 ${step} 的汇合步迁移`, errors)
  }
}

function validateReach(initial: string, steps: Transition[], ends: ReadonlySet<string>, errors: string[]) {
  const ways = groupBy(steps, ({ current }) => current)
  const reached = new Set([initial])
  // A set is walked in the order in which it grows.
  for (const step of reached) for (const { next } of ways.get(step) ?? []) reached.add(next)

  const linked = new Set(steps.flatMap(({ current, next }) => [current, next]))
  const unreached = [...new Set([...linked, ...ends])].filter((step) => !reached.has(step))
  for (const step of unreached) errors.push(MESSAGES.stepUnreached.text({ step }))
  if (unreached.length) errors.push(MESSAGES.stepIsland.text({ step: initial, steps: unreached.join(', ') }))
  for (const step of reached) {
    if (linked.has(step) && !ways.has(step) && !ends.has(step)) errors.push(MESSAGES.stepOpenEnd.text({ step }))
  }
}

export function validateStepGraph(steps: Transition[], inits: Boundary[], ends: Boundary[], errors: string[]) {
  const known = new Set<string>()
  const transitions = steps.filter(({ current, next, path }) => {
    const key = `${current} -> ${next}`
    if (known.has(key)) errors.push(MESSAGES.stepTwice.text({ path, current, next }))
    return !known.has(key) && known.add(key)
  })
  validateForks(transitions, errors)

  const starts = new Set(inits.map(({ target }) => target))
  if (starts.size > 1) for (const { path } of inits) errors.push(MESSAGES.severalInits.text({ path }))
  const declared = groupBy(ends, ({ target }) => target)
  for (const { target: step, path } of ends) {
    if (declared.get(step)!.length > 1) errors.push(MESSAGES.stepEndTwice.text({ path, step }))
  }
  for (const step of declared.keys()) {
    if (steps.some(({ current }) => current === step)) errors.push(MESSAGES.stepAfterEnd.text({ step }))
  }
  const [initial] = starts
  if (initial && starts.size === 1) validateReach(initial, steps, new Set(declared.keys()), errors)
}
