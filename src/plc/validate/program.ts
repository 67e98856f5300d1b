// The checks of a whole program: its form, the ids, the condition trees, every action and output branch, the steps.
import { dialectProfile, type PlcDialectProfile } from '#plc/dialects.ts'
import { asRecords } from '#plc/engine-program.ts'
import { getPinInputNames } from '#plc/instructions/index.ts'
import type { EngineAction, EngineLogicNode, EngineOutputBranch, EngineRung, PlcEngineProgram } from '#plc/types.ts'
import { validateInovanceAction, validateInovanceCondition } from './inovance.ts'
import { MESSAGES } from './messages.ts'
import { operandChecks, validateActionId, validateEngineAction } from './registry.ts'
import { ResultBits } from './result-bits.ts'
import { StepCollector, validateStepGraph } from './steps.ts'

export interface ProgramCheck {
  ok: boolean
  errors: string[]
}

/** Those that the power reaches first. */
function firstElements(node: EngineLogicNode | undefined): EngineLogicNode[] {
  // A leaf is its own first element; a missing condition has none.
  if (node?.type !== 'series' && node?.type !== 'parallel') return node ? [node] : []
  const children = asRecords(node.children)
  // Series [parallel [a, series [b, c]], d] gives a and b: only the head of a series touches the
  // incoming power, but every branch of a parallel group does.
  return (node.type === 'series' ? children.slice(0, 1) : children).flatMap(firstElements)
}

/**
 * Holds the state of one check, so each program needs a new instance. Ids, steps and result bits
 * are gathered across all rungs, because conflicts can lie between rungs.
 */
class ProgramChecker {
  /**
   * The operand checks hold this same array, so it must be added to and never replaced.
   */
  readonly errors: string[] = []
  /**
   * One set for rungs, branches, logic nodes and actions: they share a single id space.
   */
  private readonly usedIds = new Set<unknown>()
  private readonly steps = new StepCollector()
  private readonly resultBits = new ResultBits()
  private readonly bitAreas: ReadonlySet<string>
  private readonly operands: ReturnType<typeof operandChecks>
  private readonly profile: PlcDialectProfile

  constructor(profile: PlcDialectProfile) {
    this.profile = profile
    this.bitAreas = new Set(profile.bitAreas)
    // Field initializers run before the constructor body, so `errors` already exists here.
    this.operands = operandChecks(profile, this.errors)
  }

  checkRungs(rungs: readonly EngineRung[], word: 'rung' | 'network') {
    // These prefixes, such as "rung(3)", start every path below; the advice relies on that form.
    for (const rung of rungs) this.checkRung(rung, `${word}(${rung.id})`)
    // Has to follow the loop, as do the step checks: both judge what all the rungs together have
    // collected. Result bits are collected in every dialect but judged only for FX.
    if (this.profile.dialect === 'fx') this.resultBits.validate(this.errors)
    validateStepGraph(this.steps.steps, this.steps.inits, this.steps.ends, this.errors)
  }

  private checkRung(rung: EngineRung, path: string) {
    validateActionId(rung.id, this.usedIds, path, this.errors)
    this.checkLogicNode(rung.condition, `${path}.condition`)
    // A rung with `branchFrom` doesn't start at the left rail, so an edge at its head isn't dead.
    if (!rung.branchFrom) this.checkLeftRail(rung.condition, `${path}.condition`)
    const actions = asRecords(rung.actions)
    if (!actions.length) {
      this.errors.push(MESSAGES.noActions.text({ rung: path }))
      // Output branches of a rung without actions aren't checked.
      return
    }
    this.checkActions(actions, `${path}.actions`)
    if (rung.outputBranches === undefined) return
    if (!Array.isArray(rung.outputBranches)) this.errors.push(MESSAGES.branchesNoList.text({ path }))
    // New for each rung, since a pin branch can only target actions of its own rung.
    const drivenPins = new Set<string>()
    for (const branch of asRecords(rung.outputBranches)) {
      const branchPath = `${path}.outputBranches(${branch.id})`
      validateActionId(branch.id, this.usedIds, branchPath, this.errors)
      const { kind } = branch
      // A missing kind counts as a coil. An unknown one is reported and then still checked like a
      // coil.
      if (kind !== undefined && kind !== 'coil' && kind !== 'pinInput') {
        this.errors.push(MESSAGES.branchKind.text({ path: branchPath }))
      }
      // Optional, unlike the rung's condition, which is reported as an unknown node when missing.
      if (branch.extraCondition) this.checkLogicNode(branch.extraCondition, `${branchPath}.extraCondition`)
      if (kind === 'pinInput') this.checkPinInput(branch, branchPath, actions, drivenPins)
      else if (!Array.isArray(branch.actions)) this.errors.push(MESSAGES.branchActionsNoList.text({ path: branchPath }))
      else this.checkActions(asRecords(branch.actions), `${branchPath}.actions`)
    }
  }

  private checkActions(actions: readonly EngineAction[], path: string) {
    const { profile, bitAreas, usedIds, errors } = this
    for (const action of actions) {
      // Judges the action by itself; the two collectors below keep it for the checks across the
      // program.
      validateEngineAction(action, usedIds, errors, path, profile, bitAreas, profile.deviceBounds)
      this.steps.add(action, path)
      this.resultBits.add(action, path)
    }
  }

  private checkPinInput(
    { target, actions, extraCondition }: EngineOutputBranch,
    path: string,
    rungActions: readonly EngineAction[],
    drivenPins: Set<string>,
  ) {
    // Done even if the rung has `branchFrom`: the condition of a pin branch is taken to start at
    // the left rail. Coil branches don't get this check.
    this.checkLeftRail(extraCondition, `${path}.extraCondition`)
    if (!target) {
      this.errors.push(MESSAGES.pinNoTarget.text({ path }))
      return
    }
    const { actionId: id } = target
    // Upper case makes "r" and "R" the same pin, both in the lookup and in the duplicate key.
    const pin = String(target.pin ?? '').toUpperCase()
    // Searches the rung's main actions only; an action inside an output branch can't be a target.
    const action = rungActions.find((candidate) => candidate.id === id)
    if (!action) this.errors.push(MESSAGES.pinNoAction.text({ path, id }))
    else {
      // Other dialects have no pins here, so each pin branch whose action is found gets
      // `pinUnknown`, with "无" in place of the empty list.
      const pins = this.profile.dialect === 'siemens' ? getPinInputNames(action.type) : []
      if (!pins.includes(pin)) {
        this.errors.push(MESSAGES.pinUnknown.text({ path, pins: pins.join(', ') || '无', type: action.type }))
      }
    }
    if (asRecords(actions).length) this.errors.push(MESSAGES.pinWithActions.text({ path }))
    // Two branches to pin R of action t1 both give "t1 R"; the second is reported.
    const key = `${id} ${pin}`
    if (drivenPins.has(key)) this.errors.push(MESSAGES.pinTwice.text({ path, id, pin }))
    drivenPins.add(key)
  }

  /**
   * The left rail has power from the first scan on, in which Siemens devices see no edges: one of the power itself never
   * comes there.
   */
  private checkLeftRail(condition: EngineLogicNode | undefined, path: string) {
    if (this.profile.dialect !== 'siemens') return
    // `NOT` inverts the power and isn't an edge. Series [contact, edge] passes because the contact
    // comes first; parallel [contact, edge] is reported. A condition gets at most one such error.
    const isDead = firstElements(condition).some((node) => node.type === 'rlo' && node.op !== 'NOT')
    if (isDead) this.errors.push(MESSAGES.deadEdge.text({ path }))
  }

  private checkLogicNode(node: EngineLogicNode | undefined, path: string) {
    const { errors, operands, profile } = this
    validateActionId(node?.id, this.usedIds, path, errors)
    switch (node?.type) {
      case 'contact':
        operands.validateDeviceRef(node.ref, `${path}.ref`)
        // A missing address also ends up here, as undefined is in no set.
        if (!this.bitAreas.has(node.ref?.area)) {
          errors.push(MESSAGES.notBit.text({ path: `${path}.ref`, areas: profile.bitAreas.join('/') }))
        }
        break
      case 'compare':
        operands.validateNumericOperand(node.left, `${path}.left`)
        operands.validateNumericOperand(node.right, `${path}.right`)
        break
      case 'rlo':
      case 'const':
        break
      case 'series':
      case 'parallel':
        // An empty series lets the power through, an empty parallel group leads nowhere.
        if (!Array.isArray(node.children) || (node.type === 'parallel' && !node.children.length)) {
          errors.push(MESSAGES.noChildren.text({ path }))
        }
        // Goes on after an error, so one pass reports the faults of the whole tree. Children share
        // one path without a position.
        for (const child of asRecords(node.children)) this.checkLogicNode(child, `${path}.children`)
        break
      default:
        errors.push(MESSAGES.unknownNode.text({ path }))
    }
  }
}

function checkProgram(
  program: PlcEngineProgram,
  profile: PlcDialectProfile,
  list: 'rungs' | 'networks',
  expectedVersion: string | false,
): ProgramCheck {
  const checker = new ProgramChecker(profile)
  // The checker's own array: errors pushed here come before those of the rungs.
  const { errors } = checker
  if (expectedVersion !== false && program.version !== expectedVersion) {
    errors.push(MESSAGES.wrongVersion.text({ version: expectedVersion }))
  }
  const rungs = asRecords(program[list])
  if (!rungs.length) errors.push(MESSAGES.noRungs.text({ list }))
  // Written as a negation so that NaN, for which every comparison is false, is refused too. A
  // missing period is fine.
  if (program.scanDefaultMs !== undefined && !(program.scanDefaultMs >= 1)) errors.push(MESSAGES.scanPeriod.text({}))
  checker.checkRungs(rungs, list === 'rungs' ? 'rung' : 'network')
  return { ok: errors.length === 0, errors }
}

/**
 * Kept out of `checkProgram`, because `validateEngineProgram` accepts a program without comparing
 * its dialect.
 */
const dialectErrors = (program: PlcEngineProgram, { dialect }: PlcDialectProfile) =>
  program.dialect === dialect ? [] : [MESSAGES.wrongDialect.text({ dialect })]

export interface EngineProgramOptions {
  profile?: PlcDialectProfile
  /** false: any version. */
  expectedVersion?: string | false
}
/**
 * With no options it checks as FX, version 1.0; `validateLadderDocument` uses it so for any
 * dialect without a check of its own.
 */
export const validateEngineProgram = (
  program: PlcEngineProgram,
  { profile = dialectProfile('fx'), expectedVersion = '1.0' }: EngineProgramOptions = {},
) => checkProgram(program, profile, 'rungs', expectedVersion)

export function validateSiemensProgram(program: PlcEngineProgram): ProgramCheck {
  const profile = dialectProfile('siemens')
  const result = checkProgram(program, profile, 'networks', profile.programVersion)
  // `ok` is worked out again below, since the inner result doesn't know of a dialect error.
  const errors = [...dialectErrors(program, profile), ...result.errors]
  return { ok: errors.length === 0, errors }
}

export function validateInovanceProgram(program: PlcEngineProgram): ProgramCheck {
  const profile = dialectProfile('inovance-h')
  const errors = dialectErrors(program, profile)
  errors.push(...checkProgram(program, profile, 'rungs', profile.programVersion).errors)
  // Bit and word areas together: whether a place needs a bit was already judged by the common
  // checks.
  const areas = [...profile.bitAreas, ...profile.wordAreas]
  const supported = new Set(profile.supportedActions)
  for (const rung of asRecords(program.rungs)) {
    const path = `rung(${rung.id})`
    const check = (condition: EngineLogicNode, conditionPath: string, actions: EngineAction[], actionsPath: string) => {
      validateInovanceCondition(condition, areas, errors, conditionPath)
      for (const action of asRecords(actions)) {
        validateInovanceAction(action, areas, supported, errors, `${actionsPath}(${action.id})`)
      }
    }
    check(rung.condition, `${path}.condition`, rung.actions, `${path}.actions`)
    for (const branch of asRecords(rung.outputBranches)) {
      const branchPath = `${path}.outputBranches(${branch.id})`
      // The `!` only satisfies the type: a branch may lack the condition, and
      // `validateInovanceCondition` accepts undefined.
      check(branch.extraCondition!, `${branchPath}.extraCondition`, branch.actions, `${branchPath}.actions`)
    }
  }
  return { ok: errors.length === 0, errors }
}
