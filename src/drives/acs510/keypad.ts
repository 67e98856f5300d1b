/*
 * Turns key presses, made on the small keypad or in its dialog, into menu moves, parameter edits
 * and commands to the drive. Press notes the surface and time, sifts keys by power and fault, and
 * passes the rest to a handler that acts on the current menu. Menu, draft value and message text
 * live in the drive's shared state, while the keypad keeps the value to restore and the message
 * deadline. An edit opens a draft, arrow keys alter it, and saving checks it before the drive gets
 * a whole new set of values.
 */
import type { DriveKeypad, Surface } from '#drives/keypad.ts'
import { effectiveParameter, groupParameters, parameterName, stepValue } from './catalogue.ts'
import { editProblem, macroProblem } from './checks.ts'
import type { Acs510 } from './drive.ts'
import { describeCode } from './fault-codes.ts'
import { GROUPS } from './groups.ts'
import { commandMode, KEYPAD_MODE } from './inputs.ts'
import { applyMacro } from './macros.ts'
import { followSensor } from './protection.ts'
import { groupOf, isEnglish, MAIN_MENU, parameterOf, showsFault } from './screen.ts'
import type { Menu } from './state.ts'

export type Key = 'LEFT_SOFT' | 'RIGHT_SOFT' | 'UP' | 'DOWN' | 'LOC_REM' | 'HELP' | 'STOP' | 'START'

type Texts = readonly [body: string, english: string, chinese: string]
/**
 * The first text is for the small keypad, the other two for the dialog by language. The numbers in
 * macros must match the list of 9902 in options.ts, which save tests against.
 */
const SAY = {
  remote: ['REMOTE', 'REMOTE CONTROL', '远程控制状态'],
  direction: ['ONE WAY ONLY', '1003 PERMITS ONE DIRECTION ONLY', '1003 只允许一个转向'],
  localLock: ['LOC LOCK', 'LOCAL CONTROL LOCKED', '本地控制已锁定'],
  readOnly: ['READ ONLY', 'READ-ONLY PARAMETER', '只读参数'],
  locked: ['LOCKED', 'PARAMETERS LOCKED', '参数已锁定'],
  stopFirst: ['STOP FIRST', 'STOP DRIVE BEFORE EDITING', '运行中禁止修改'],
  macros: ['MACRO 1-7,15', 'MACROS 1-7,15 CURRENTLY SUPPORTED', '当前支持宏 1～7、15'],
  saved: ['SAVED', 'PARAMETER SAVED', '参数已保存'],
  allSaved: ['SAVED', 'PARAMETERS SAVED', '参数已存储'],
  lockOpen: ['SAVED', 'PARAMETER LOCK OPEN', '参数锁已打开'],
  reset: ['FAULT RESET', 'FAULT RESET', '故障已复位'],
  ai1Missing: ['FAULT ACTIVE', 'AI1 SIGNAL NOT RESTORED', 'AI1 信号仍未恢复'],
  fault: ['FAULT ACTIVE', 'RESET THE FAULT FIRST', '请先复位故障'],
  persists: ['FAULT ACTIVE', 'FAULT CONDITION EXISTS', '故障条件仍然存在'],
  help: ['', 'USE SOFT KEYS AND ARROW KEYS', '使用软键和方向键操作'],
} satisfies Record<string, Texts>

const MESSAGE_MS: Readonly<Record<Surface, number>> = { body: 1400, dialog: 1600 }
/** Opens the parameter lock when it is saved into parameter 1603. */
const PASS_CODE = 358
const [LOCK, LOCK_CODE, SAVE_ALL] = ['1602', '1603', '1607']

/** While a fault lasts they only lead to it. */
const COMMANDS: ReadonlySet<Key> = new Set(['START', 'STOP', 'LOC_REM'])

/**
 * Adding count first keeps a step below zero in range, since % keeps a negative sign: with 3
 * entries, -1 gives 2 and 3 gives 0.
 */
const turnOver = (index: number, count: number) => (index + count) % count

/**
 * Runs no timer: a message stays until advance gets a time at or past its deadline, so the owner
 * must keep calling it with the same clock as press.
 */
export class Keypad implements DriveKeypad<Key> {
  messageEndsAt = Number.POSITIVE_INFINITY
  private readonly drive: Acs510
  private valueBefore = 0
  private surface: Surface = 'body'
  private now = 0

  constructor(drive: Acs510) {
    this.drive = drive
  }

  /** A held arrow key counts several times. */
  press(key: Key, surface: Surface, now: number, factor = 1) {
    const { state } = this.drive
    this.surface = surface
    this.now = now
    if (!state.powered || state.booting) return
    if (key === 'HELP') return this.help()
    // Stands before the fault screen check so that these keys lead to OUTPUT from other menus too.
    // None of them reaches the drive while a fault code is set, not even STOP.
    if (state.faultCode && COMMANDS.has(key)) {
      this.go('OUTPUT')
      if (key === 'START') this.say(SAY.fault)
      return
    }
    // Here the soft keys change meaning, and the arrow keys do nothing.
    if (showsFault(state)) {
      if (key === 'LEFT_SOFT') this.resetFault()
      else if (key === 'RIGHT_SOFT') this.go('MAIN_MENU')
      return
    }
    if (key === 'LEFT_SOFT') this.back()
    else if (key === 'RIGHT_SOFT') this.enter()
    else if (key === 'UP') this.adjust(1, factor)
    else if (key === 'DOWN') this.adjust(-1, factor)
    else if (key === 'LOC_REM') this.toggleControl()
    else this.command(key === 'START')
  }

  advance(now: number) {
    if (now >= this.messageEndsAt) this.hush()
  }

  /**
   * Drops an unfinished edit; in other menus the state stays as it is.
   */
  leaveDialog() {
    if (this.drive.state.menu === 'EDIT') this.back()
  }

  private say(texts: Texts) {
    this.show(this.surface === 'body' ? texts[0] : texts[isEnglish(this.drive.state) ? 1 : 2])
  }

  private show(message: string) {
    this.drive.state.screenMessage = message
    // Counts from the last press: a body message shown at 10000 ends at 11400. A newer message
    // replaces both text and deadline.
    this.messageEndsAt = this.now + MESSAGE_MS[this.surface]
  }

  private hush() {
    this.messageEndsAt = Number.POSITIVE_INFINITY
    this.drive.state.screenMessage = ''
  }

  private go(menu: Menu) {
    this.drive.state.menu = menu
  }

  private help() {
    const { state } = this.drive
    const row = parameterOf(state)
    if (showsFault(state)) this.show(`${state.faultCode}：${describeCode(state.faultCode, isEnglish(state))}`)
    else if (state.menu === 'EDIT') this.show(`${row.code} ${parameterName(row, isEnglish(state))}`)
    else this.say(SAY.help)
  }

  private resetFault() {
    // Read before the reset attempt, so that the refusal is worded for the fault that was pending.
    const { faultCode } = this.drive.state
    if (this.drive.resetFault()) this.say(SAY.reset)
    else this.say(faultCode === 'F0007' ? SAY.ai1Missing : SAY.persists)
  }

  private back() {
    const { state } = this.drive
    switch (state.menu) {
      case 'OUTPUT':
        if (!this.drive.toggleDirection()) this.say(SAY.direction)
        return
      case 'MAIN_MENU':
        return this.go('OUTPUT')
      case 'PARAMETERS':
        return this.go('GROUPS')
      case 'EDIT':
        state.editDraftValue = this.valueBefore
        return this.go('PARAMETERS')
      default:
        return this.go('MAIN_MENU')
    }
  }

  private enter() {
    const { state } = this.drive
    switch (state.menu) {
      case 'OUTPUT':
        return this.go('MAIN_MENU')
      case 'MAIN_MENU':
        return this.go((['GROUPS', 'CHANGED', 'FAULTS'] as const)[state.mainMenuIndex] ?? 'GROUPS')
      case 'GROUPS':
        state.selectedParameter = groupParameters(groupOf(state).code)[0]!.code
        return this.go('PARAMETERS')
      case 'PARAMETERS':
        return this.edit()
      case 'EDIT':
        return this.save()
      default:
        // Leaves screens such as CHANGED and FAULTS on the small keypad; in the dialog the key
        // does nothing there.
        if (this.surface === 'body') this.go('MAIN_MENU')
    }
  }

  private edit() {
    const { state } = this.drive
    const row = parameterOf(state)
    if (row.readOnly) return this.say(SAY.readOnly)
    // The lock and its code stay editable while locked, or the keypad could never open the lock
    // again.
    if (state.parameters[LOCK] === 0 && row.code !== LOCK && row.code !== LOCK_CODE) return this.say(SAY.locked)
    if (state.running && row.stopOnly) return this.say(SAY.stopFirst)
    // Both start equal, so back can undo the draft. A parameter without a stored value starts from
    // its default.
    this.valueBefore = state.editDraftValue = state.parameters[row.code] ?? row.defaultValue
    this.go('EDIT')
  }

  private save() {
    const { state } = this.drive
    const { editDraftValue: value, parameters } = state
    const { code, options } = parameterOf(state)
    // Must come before applyMacro, which would store an unknown number without any presets.
    if (code === '9902' && !options?.some((option) => option.value === value)) return this.say(SAY.macros)
    let next = code === '9902' ? applyMacro(parameters, value) : { ...parameters, [code]: value }
    const problem =
      editProblem(parameters, code, value, this.surface) ?? (code === '9902' ? macroProblem(next) : undefined)
    // A refusal stays in EDIT with the draft kept, and nothing reaches the drive.
    if (problem) return this.say([problem.body, ...problem.dialog])
    // Takes the old sensor type from parameters, as next already holds the new one.
    if (code === '3501') next = followSensor(next, parameters[code] ?? 0)
    let said: Texts = SAY.saved
    if (code === LOCK_CODE && value === PASS_CODE) {
      // Both codes act as commands rather than settings: they do their work and fall back to 0, so
      // the pass code isn't kept.
      next = { ...next, [LOCK]: 1, [LOCK_CODE]: 0 }
      said = SAY.lockOpen
    } else if (code === SAVE_ALL && value === 1) {
      next = { ...next, [SAVE_ALL]: 0 }
      said = SAY.allSaved
    }
    this.go('PARAMETERS')
    this.drive.setValues(next)
    this.say(said)
  }

  private adjust(direction: 1 | -1, factor: number) {
    const { state } = this.drive
    switch (state.menu) {
      case 'OUTPUT': {
        if (state.controlMode === 'REM') return this.say(SAY.remote)
        const { 2007: low = 0, 2008: high = 50 } = state.parameters
        // Limits the target, then passes on only the difference: at 49.5 with a maximum of 50, UP
        // by 1 sends 0.5.
        const wished = Math.min(high, Math.max(low, state.referenceFrequency + direction * factor))
        return this.drive.adjustReference(wished - state.referenceFrequency)
      }
      case 'MAIN_MENU':
        // Direction is subtracted because UP moves towards the start of a list; the groups and
        // parameters below do the same.
        state.mainMenuIndex = turnOver(state.mainMenuIndex - direction, MAIN_MENU.length)
        return
      case 'GROUPS': {
        const group = GROUPS[turnOver(GROUPS.indexOf(groupOf(state)) - direction, GROUPS.length)]!
        state.selectedGroup = group.code
        state.selectedParameter = groupParameters(group.code)[0]!.code
        return
      }
      case 'PARAMETERS': {
        const rows = groupParameters(groupOf(state).code)
        state.selectedParameter = rows[turnOver(rows.indexOf(parameterOf(state)) - direction, rows.length)]!.code
        return
      }
      case 'EDIT': {
        const stored = parameterOf(state)
        // The small keypad knows only the parameter's own steps and limits.
        const row = this.surface === 'body' ? stored : effectiveParameter(stored, state.parameters)
        state.editDraftValue = stepValue(row, state.editDraftValue, direction, factor)
      }
    }
  }

  private toggleControl() {
    const { state } = this.drive
    // Only the change from REM to LOC can be refused; going back to REM isn't checked.
    if (state.controlMode === 'REM' && (state.parameters['1606'] ?? 0) !== 0) return this.say(SAY.localLock)
    this.hush()
    this.go('OUTPUT')
    this.drive.toggleControl()
  }

  private command(running: boolean) {
    const { state, activePlace } = this.drive
    const isKeypads = commandMode(state.parameters, activePlace) === KEYPAD_MODE
    if (state.controlMode === 'REM' && !isKeypads) return this.say(SAY.remote)
    const { openEnable } = this.drive
    // An open enabling input holds back a start only, so STOP still gets through.
    if (running && openEnable) {
      const input = `DI${openEnable}`
      return this.say([`${input} IS OPEN`, `RUN ENABLE ${input} IS OPEN`, `运行允许 ${input} 未接通`])
    }
    this.hush()
    this.go('OUTPUT')
    this.drive.command(running)
  }
}
