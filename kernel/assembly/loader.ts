// Turns the JSON of a program into its parts. Programs come from strangers: whatever is wrong with one ends in a
// message, never in a trap.
import { allocate, clearArena, keepText } from './arena'
import { isLongCounter } from './counters'
import { clearOutputs } from './double-coils'
import { Shape } from './areas'
import { clearRealMarks, markReal, readOperand } from './devices'
import { INSTRUCTIONS, Instruction, Reals } from './instructions'
import { Json, Kind } from './json-reader'
import { clearMoves, markCopies } from './moves'
import { Action, Branch, Coil, firstRung, Logic, Node, Part, Rung, setFirstRung } from './program'
import { counterAt, Dialect, dialect, MAX_NUMBER, timerAt } from './state'
import { clearSteps } from './steps'

/** Nodes, instructions, branches and rungs together; the largest real programs have a few thousand. */
const MAX_PARTS = 20_000
/** In one rung. */
const MAX_BRANCHES = 256
/** Groups inside groups. Conditions are worked out by recursion, so this keeps the stack small. */
const MAX_NESTING = 64

/** What is wrong, and the name it is about. */
export let problem: string = ''
/**
 * Points into the parsed request, so it holds only until `forget` or the next `parse` frees those
 * values. Null when the message is about no name; a value of kind Missing when the name itself is
 * absent, as for an action without a type.
 */
export let culprit: Json | null = null

let parts = 0

/**
 * Keeps the first problem and drops later ones. Reading isn't broken off here: callers go on until
 * `counted` answers false.
 */
function fail(text: string, name: Json | null = null): void {
  if (problem.length) return
  problem = text
  culprit = name
}

/**
 * The 20,000th part passes, the next one fails. After any earlier failure the answer is false too,
 * which is what ends the loops over rungs, nodes and branches.
 */
function counted(): bool {
  if (++parts > MAX_PARTS) fail('程序过大')
  return !problem.length
}

/**
 * Rungs and the table of `planMove` are allocated in the arena, so what refers to them is reset
 * along with it; otherwise the next load would write through an old address. `problem` is left
 * alone, so the message outlives this call.
 */
export function unload(): void {
  clearArena()
  clearSteps()
  clearOutputs()
  clearRealMarks()
  clearMoves()
  setFirstRung(null)
  for (let number = 0; number <= MAX_NUMBER; number++) {
    timerAt(number).named = false
    counterAt(number).named = false
  }
}

/** False when the program can't run; `problem` then says why, and nothing of it stays. */
export function loadProgram(program: Json): bool {
  unload()
  problem = ''
  culprit = null
  parts = 0
  // A program that is no record gives Missing for both names and so ends in the message below.
  const networks = program.get('networks')
  const rungs = networks.kind == Kind.List ? networks : program.get('rungs')
  if (rungs.kind != Kind.List) fail('程序缺少梯级')
  else readRungs(rungs)
  // Copies are marked last, because a move may stand before the instruction that makes its source
  // a real number.
  if (problem.length) unload()
  else markCopies()
  return !problem.length
}

function readRungs(list: Json): void {
  let last: Rung | null = null
  for (let json = list.first; changetype<usize>(json) < list.end && counted(); json = json.next) {
    const rung = changetype<Rung>(allocate(offsetof<Rung>()))
    name(rung, json)
    rung.condition = readCondition(json.get('condition'))
    // The rung isn't linked yet, so the search sees earlier rungs only and a rung can't hang on
    // itself.
    readOrigin(rung, json.get('branchFrom'))
    // Actions come before branches: `plugIn` looks for the box of a side input among them.
    rung.actions = readActions(json.get('actions'))
    readBranches(rung, json.get('outputBranches'))
    if (last) last.next = rung
    else setFirstRung(rung)
    last = rung
  }
}

/** A branch rung hangs on a node of an earlier rung: {rungId, nodeId, side}, or just the node's id. */
function readOrigin(rung: Rung, from: Json): void {
  if (!from.exists) return
  const rungId = from.get('rungId')
  const nodeId = from.kind == Kind.Text ? from : from.get('nodeId')
  rung.fromRight = from.get('side').is('right')
  // The first match wins. Without a rungId the earlier rungs are searched in program order; a node
  // that isn't found leaves `from` unset and raises no problem.
  for (let earlier: Rung | null = firstRung; earlier && !rung.from; earlier = earlier!.next) {
    if (rungId.exists && !isNamed(earlier, rungId)) continue
    const node = findNode(earlier.condition, nodeId)
    if (node) rung.from = joint(node)
  }
}

/** Wires leave a parallel group where its ways have met again. */
function joint(node: Node): Node {
  // Only the direct parent counts: a contact standing right in a parallel group yields the group,
  // one in a series inside that group yields itself.
  const group = node.parent
  return group && group.kind == Logic.Parallel ? group : node
}

function name(part: Part, json: Json): void {
  const id = json.get('id')
  part.idLength = id.length
  part.id = keepText(id.text, id.length)
}

/**
 * The kind is checked because a missing id has length 0 and would otherwise match a part that has
 * no id. Bytes are compared as written, so an escaped letter differs from a plain one.
 */
function isNamed(part: Part, id: Json): bool {
  return id.kind == Kind.Text && id.length == part.idLength && memory.compare(id.text, part.id, id.length) == 0
}

function findNode(node: Node | null, id: Json): Node | null {
  if (!node || isNamed(node, id)) return node
  for (let child: Node | null = node.first; child; child = child!.next) {
    const found = findNode(child, id)
    if (found) return found
  }
  return null
}

/**
 * Places in these lists are added to enum values, so both orders must agree: 'LT' at place 3
 * becomes `Logic.Greater + 3`.
 */
const GROUPS = ['series', 'parallel']
const CONTACTS = ['NO', 'NC', 'RISING', 'FALLING']
const COMPARES = ['GT', 'GE', 'EQ', 'LT', 'LE', 'NE']
const POWER = ['RISE', 'FALL', 'NOT']
const COILS = ['OUT', 'SET', 'RST']

function position(name: Json, names: string[]): i32 {
  for (let i = 0; i < names.length; i++) if (name.is(names[i])) return i
  return -1
}

function readCondition(json: Json): Node | null {
  return json.exists ? readNode(json, null, 0) : null
}

/**
 * Null means that counting failed. An unknown type still gives a node, but the problem is noted
 * and the program is dropped.
 */
function readNode(json: Json, parent: Node | null, depth: i32): Node | null {
  if (!counted()) return null
  const node = changetype<Node>(allocate(offsetof<Node>()))
  name(node, json)
  node.parent = parent
  const type = json.get('type')
  const group = position(type, GROUPS)
  if (group >= 0) {
    node.kind = Logic.Series + group
    // The outermost node has depth 0, so 64 groups may stand inside one another; the 65th fails,
    // even when empty.
    if (depth >= MAX_NESTING) fail('条件嵌套过深')
    else readChildren(node, json.get('children'), depth + 1)
    return node
  }
  const op = json.get('op')
  if (type.is('contact')) {
    node.kind = Logic.Open + known(position(op, CONTACTS), op)
    node.left = readOperand(json.get('ref'), false)
  } else if (type.is('compare')) {
    node.kind = Logic.Greater + known(position(op, COMPARES), op)
    node.left = readOperand(json.get('left'), false)
    node.right = readOperand(json.get('right'), false)
  } else if (type.is('rlo')) node.kind = Logic.PowerRise + known(position(op, POWER), op)
  else fail('不支持的条件', type)
  return node
}

/**
 * Hands -1 on after a failure. The wrong kind computed from it never runs, since `loadProgram`
 * unloads.
 */
function known(place: i32, name: Json): i32 {
  if (place < 0) fail('不支持的操作', name)
  return place
}

function readChildren(node: Node, list: Json, depth: i32): void {
  // A group without a list stays empty: in `flow` an empty series passes its power on, an empty
  // parallel group gives none.
  if (list.kind != Kind.List) return
  let last: Node | null = null
  for (let json = list.first; changetype<usize>(json) < list.end; json = json.next) {
    const child = readNode(json, node, depth)
    if (!child) return
    if (last) last.next = child
    else node.first = child
    last = child
  }
}

function readActions(list: Json): Action | null {
  if (list.kind != Kind.List) return null
  let first: Action | null = null
  let last: Action | null = null
  for (let json = list.first; changetype<usize>(json) < list.end; json = json.next) {
    const action = readAction(json)
    if (!action) return first
    if (last) last.next = action
    else first = action
    last = action
  }
  return first
}

export function instructionOf(type: Json, dialect: Dialect): Instruction | null {
  for (let i = 0; i < INSTRUCTIONS.length; i++) {
    const instruction = INSTRUCTIONS[i]
    // `dialects` is a set of bits, so entries of other dialects are passed over even when their
    // name fits.
    if (instruction.dialects & dialect && type.is(instruction.name)) return instruction
  }
  return null
}

function readAction(json: Json): Action | null {
  const type = json.get('type')
  const instruction = instructionOf(type, dialect)
  if (!instruction) fail('不支持的指令', type)
  if (!instruction || !counted()) return null
  const action = changetype<Action>(allocate(offsetof<Action>()))
  name(action, json)
  action.code = instruction.code
  action.target = readOperand(json.get(instruction.target), isLong(json))
  // The target is read first because a long counter there makes the other operands long, even
  // without fxDouble.
  const long = isLong(json) || (action.target.shape == Shape.Counter && isLongCounter(action.target))
  action.left = readOperand(json.get(instruction.left), long)
  action.right = readOperand(json.get(instruction.right), long)
  action.extra = readOperand(json.get(instruction.extra), long)
  // Fractions are cut and large numbers wrap: 2.7 gives 2, 4294967301 gives 5.
  action.amount = json.get(instruction.amount).whole(0)
  action.step = json.get(instruction.step).whole(instruction.stepDefault)
  readReals(action, instruction, json)
  if (action.target.shape == Shape.Timer && action.step > 0 && dialect != Dialect.Siemens)
    action.target.timer.base = action.step
  if (instruction.operates) {
    const op = json.get('op')
    action.coil = Coil.Out + known(position(op, COILS), op)
  }
  // The plan runs once the action is filled in, as `planMove` looks at both operands. An index of
  // 0 means no plan.
  if (instruction.plan) call_indirect<void>(instruction.plan, action)
  return action
}

/** In FX-like programs: 32 bits over two registers. */
function isLong(action: Json): bool {
  return dialect != Dialect.Siemens && action.get('fxDouble').kind == Kind.True
}

function readReals(action: Action, instruction: Instruction, json: Json): void {
  if (instruction.reals == Reals.Source) markReal(action.left)
  // Marks stay with the device, so comparisons elsewhere in the program read it as a real number
  // too.
  if (instruction.reals != Reals.ByDataType || dialect != Dialect.Siemens || !json.get('dataType').is('real')) return
  action.real = true
  markReal(action.target)
  markReal(action.left)
  markReal(action.right)
}

function readBranches(rung: Rung, list: Json): void {
  if (list.kind != Kind.List) return
  let last: Branch | null = null
  let count = 0
  for (let json = list.first; changetype<usize>(json) < list.end && counted(); json = json.next) {
    if (++count > MAX_BRANCHES) return fail('梯级的输出分支过多')
    const branch = readBranch(rung, json)
    if (last) last.next = branch
    else rung.branches = branch
    last = branch
  }
  // Parents may stand anywhere in the list, so they are looked up once all branches are there.
  let branch = rung.branches
  // Branches were made one per element in list order, so both walks stay in step.
  for (let json = list.first; branch; json = json.next) {
    connect(rung, branch, json)
    branch = branch.next
  }
  order(rung, null, null, 0)
}

function readBranch(rung: Rung, json: Json): Branch {
  const branch = changetype<Branch>(allocate(offsetof<Branch>()))
  name(branch, json)
  branch.condition = readCondition(json.get('extraCondition'))
  branch.sideInput = json.get('kind').is('pinInput')
  if (branch.sideInput) plugIn(rung, branch, json.get('target'))
  else branch.actions = readActions(json.get('actions'))
  return branch
}

/** Gives a side input to the pin of its box. */
function plugIn(rung: Rung, branch: Branch, target: Json): void {
  const actionId = target.get('actionId')
  for (let action: Action | null = rung.actions; action; action = action!.next) {
    if (!isNamed(action, actionId)) continue
    // Any pin other than 'CD' counts as reset, and a later input replaces an earlier one on the
    // same pin.
    if (target.get('pin').is('CD')) action.downPin = branch
    else action.resetPin = branch
  }
}

function connect(rung: Rung, branch: Branch, json: Json): void {
  if (branch.sideInput) return
  const parentId = json.get('parentBranchId')
  // No early exit: of several branches with that id, the last becomes the parent.
  for (let other: Branch | null = rung.branches; other && parentId.exists; other = other!.next) {
    if (!other.sideInput && isNamed(other, parentId)) branch.parent = other
  }
  const junctionId = json.get('junctionNodeId')
  if (!junctionId.exists) return
  const parent = branch.parent
  // The rung's own condition goes before that of the parent branch when both hold the id.
  const inRung = findNode(rung.condition, junctionId)
  const junction = inRung || !parent ? inRung : findNode(parent.condition, junctionId)
  if (junction) branch.junction = joint(junction)
}

/** Puts the branches in running order: each is followed by those that hang on it. */
function order(rung: Rung, parent: Branch | null, before: Branch | null, depth: i32): Branch | null {
  // Leaves make the call too, so a chain of 64 branches passes and one of 65 fails.
  if (depth > MAX_NESTING) {
    fail('输出分支嵌套过深')
    return before
  }
  for (let branch: Branch | null = rung.branches; branch; branch = branch!.next) {
    if (branch.sideInput || branch.parent != parent) continue
    if (before) before.then = branch
    else rung.firstBranch = branch
    before = order(rung, branch, branch, depth + 1)
  }
  return before
}
