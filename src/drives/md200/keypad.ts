import type { DriveKeypad, Surface } from '#drives/keypad.ts'
import type { Md200 } from './drive.ts'
import { GROUPS } from './parameters.ts'
import type { Menu } from './state.ts'
import { editSteps, groupParameters, parameterByCode, rescaleTimes, stepValue } from './values.ts'

export type Key = 'PRG' | 'UP' | 'ENTER' | 'MFK' | 'DOWN' | 'SHIFT' | 'RUN' | 'STOP'

const MESSAGE_MS = 1500
/** An arrow key on the first screen changes the preset frequency by so much, in Hz. */
const PRESET_STEP = 0.5

/** What the key MF.K does, by the values of F7-01. */
const MULTI = { source: 1, direction: 2, jogForward: 3, jogReverse: 4 } as const

const limit = (at: number, count: number) => Math.min(count - 1, Math.max(0, at))

export class Keypad implements DriveKeypad<Key> {
  messageEndsAt = Number.POSITIVE_INFINITY
  refusal = ''
  private readonly drive: Md200
  private now = 0
  private surface: Surface = 'body'

  constructor(drive: Md200) {
    this.drive = drive
  }

  /** A held arrow key counts several steps. */
  press(key: Key, surface: Surface, now: number, steps = 1) {
    this.surface = surface
    this.now = now
    this.refusal = ''
    if (!this.state.powered) return
    if (key === 'UP') this.adjust(steps)
    else if (key === 'DOWN') this.adjust(-steps)
    else if (key === 'PRG') this.back()
    else if (key === 'ENTER') this.enter()
    else if (key === 'SHIFT') this.shift()
    else if (key === 'RUN') this.start()
    else if (key === 'STOP') this.stop()
    else this.multi()
  }

  advance(now: number) {
    if (now >= this.messageEndsAt) this.hush()
  }

  leaveDialog() {
    if (this.state.menu === 'EDIT') this.go('PARAMETERS')
    this.hush()
  }

  private get state() {
    return this.drive.state
  }

  private get row() {
    return parameterByCode(this.state.selectedParameter)!
  }

  private hush() {
    this.messageEndsAt = Number.POSITIVE_INFINITY
    this.state.screenMessage = ''
  }

  private refuse(message: string) {
    if (this.surface === 'body') this.refusal = message
    else this.say(message)
  }

  /** The small keypad on the body has no words. */
  private say(message: string) {
    if (this.surface === 'body') return
    this.state.screenMessage = message
    this.messageEndsAt = this.now + MESSAGE_MS
  }

  private go(menu: Menu) {
    this.state.menu = menu
  }

  private back() {
    const { menu } = this.state
    if (menu === 'EDIT') this.go('PARAMETERS')
    else this.go(menu === 'GROUP' ? 'OUTPUT' : 'GROUP')
  }

  private enter() {
    const { state, row } = this
    if (state.menu === 'GROUP') this.go('PARAMETERS')
    else if (state.menu === 'PARAMETERS' && this.mayEdit()) {
      state.editingValue = state.parameters[row.code] ?? row.defaultValue
      state.editingStep = 0
      this.go('EDIT')
    } else if (state.menu === 'EDIT' && this.mayEdit()) this.save()
  }

  /** Also asked on saving: the drive may have been started meanwhile. */
  private mayEdit(): boolean {
    const { readOnly, stopOnly } = this.row
    const refusal = readOnly ? 'READ ONLY' : stopOnly && this.state.running ? 'STOP ONLY' : ''
    if (refusal) this.refuse(refusal)
    return !refusal
  }

  private save() {
    const { parameters, editingValue } = this.state
    this.go('PARAMETERS')
    this.drive.setValues(rescaleTimes(parameters, { ...parameters, [this.row.code]: editingValue }))
    this.say('End')
  }

  private shift() {
    const { state, row } = this
    if (state.menu !== 'EDIT') return this.say('SHIFT')
    const steps = editSteps(row, state.parameters)
    state.editingStep = (state.editingStep + 1) % steps.length
    this.say(`STEP ${steps[state.editingStep]}`)
  }

  /** ▲ leads on and ▼ back, through groups and parameters as through values. */
  private adjust(steps: number) {
    const { state, row } = this
    const way = Math.sign(steps)
    if (state.menu === 'OUTPUT') {
      // Nobody changes a frequency that a fault covers.
      if (!state.faultCode) this.drive.adjustPreset(PRESET_STEP * steps)
    } else if (state.menu === 'GROUP') {
      const at = GROUPS.findIndex(({ code }) => code === state.selectedGroup)
      const group = GROUPS[limit(at + way, GROUPS.length)]!
      if (group.code === state.selectedGroup) return
      state.selectedGroup = group.code
      state.selectedParameter = groupParameters(group.code)[0]!.code
    } else if (state.menu === 'PARAMETERS') {
      const rows = groupParameters(state.selectedGroup)
      state.selectedParameter = rows[limit(rows.indexOf(row) + way, rows.length)]!.code
    } else {
      const sizes = editSteps(row, state.parameters)
      const size = sizes[limit(state.editingStep, sizes.length)]!
      state.editingValue = stepValue(row, state.editingValue, size * steps, state.parameters)
    }
  }

  /** Why nothing may turn now, whoever commands; empty when it may. */
  private get obstacle(): string {
    const { stopInput } = this.drive
    if (this.state.faultCode) return 'FAULT ACTIVE'
    return stopInput ? `STOP AT ${stopInput}` : ''
  }

  private start() {
    const { obstacle } = this
    if (obstacle) this.refuse(obstacle)
    else if (this.drive.isByKeypad) this.drive.start()
    else this.refuse('F0-02 != 0')
  }

  private stop() {
    const { faultCode, parameters } = this.state
    const { isByKeypad, isJoggedByKey } = this.drive
    // What the keypad has started it also ends.
    if (!isByKeypad && !isJoggedByKey && parameters['F7-02'] !== 1 && !faultCode) return this.refuse('STOP DISABLED')
    this.hush()
    this.drive.stop()
    // Its cause persists.
    if (this.state.faultCode) this.go('OUTPUT')
  }

  private multi() {
    const { state, drive } = this
    const chosen = state.parameters['F7-01']
    if (chosen === MULTI.source) {
      const source = drive.isByKeypad ? 1 : 0
      drive.setValues({ ...state.parameters, 'F0-02': source })
      this.say(`F0-02=${source}`)
    } else if (chosen === MULTI.direction) drive.toggleDirection()
    else if (chosen === MULTI.jogForward || chosen === MULTI.jogReverse) {
      const { obstacle } = this
      if (obstacle) return this.refuse(obstacle)
      const direction = chosen === MULTI.jogForward ? 'FWD' : 'REV'
      drive.toggleJog(direction)
      this.say(drive.isJoggedByKey ? `JOG ${direction}` : 'JOG OFF')
    } else this.say('MF.K')
  }
}
