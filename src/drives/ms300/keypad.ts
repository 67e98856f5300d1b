/*
 * Turns presses of the keypad's keys into changes of the drive's state and calls to the drive.
 * press notes the surface and the time, then hands over to one method for each kind of key; MODE,
 * ENTER and the arrows act according to the menu in the state. Messages go into the state with an
 * end time kept here, so advance has to be called as time passes for them to disappear.
 */
import type { DriveKeypad, KeyPress, Surface } from '#drives/keypad.ts'
import { GROUPS, groupParameters, stepValue } from './catalogue.ts'
import type { Ms300 } from './drive.ts'
import { parameterOf, shownAlert, shownValue } from './screen.ts'
import { PAGES } from './state.ts'

export type Key = 'RUN' | 'STOP' | 'UP' | 'DOWN' | 'MODE' | 'ENTER'

const MESSAGE_MS: Readonly<Record<Surface, number>> = { body: 1000, dialog: 1500 }
/** One press on the page of the reference, in Hz. */
const FREQUENCY_STEP = 0.5

/** The next of a row; both ends hold. */
const beside = <Item>(row: readonly Item[], item: Item, direction: 1 | -1): Item =>
  row[Math.min(row.length - 1, Math.max(0, row.indexOf(item) + direction))]!

export class Keypad implements DriveKeypad<Key> {
  /**
   * Infinity means that no message is running out, so advance leaves the display alone.
   */
  messageEndsAt = Number.POSITIVE_INFINITY
  /**
   * Holds the reason for a refused key on the body, where the display stays as it is; the next
   * press empties it.
   */
  refusal = ''
  private readonly drive: Ms300
  private surface: Surface = 'body'
  private now = 0

  constructor(drive: Ms300) {
    this.drive = drive
  }

  /** A held arrow key counts several times. */
  press(key: Key, surface: Surface, now: number, factor = 1) {
    // Surface and time are stored before any action, because say, refuse and enter read them from
    // here.
    this.surface = surface
    this.now = now
    this.refusal = ''
    if (!this.drive.state.powered) return
    if (key === 'RUN') this.run()
    else if (key === 'STOP') this.stop()
    else if (key === 'MODE') this.leave()
    else if (key === 'ENTER') this.enter()
    else this.adjust(key === 'UP' ? 1 : -1, factor)
  }

  advance(now: number) {
    if (now >= this.messageEndsAt) this.clearMessage()
  }

  clearMessage() {
    this.messageEndsAt = Number.POSITIVE_INFINITY
    this.drive.state.displayMessage = ''
  }

  /**
   * Leaving EDIT drops editingValue; the stored parameter was not touched while editing.
   */
  leaveDialog() {
    if (this.drive.state.menu === 'EDIT') this.leave()
    this.clearMessage()
  }

  private say(message: string) {
    this.drive.state.displayMessage = message
    this.messageEndsAt = this.now + MESSAGE_MS[this.surface]
  }

  /** Why a key does nothing, which the small display doesn't tell. */
  private refuse(message: string) {
    if (this.surface === 'dialog') this.say(message)
    else this.refusal = message
  }

  /**
   * The first obstacle found is the one told: with a fault and terminal control together, the
   * message is FAULT ACTIVE.
   */
  private run() {
    const { drive } = this
    if (drive.state.faultCode) return this.refuse('FAULT ACTIVE')
    if (!drive.isKeypadInCommand) return this.refuse('00-21 != keypad')
    if (drive.blockingInput) return this.refuse(drive.blockingInput)
    if (!drive.isDirectionAllowed(drive.state.direction)) return this.refuse('DIR DISABLED')
    drive.start()
  }

  /**
   * With a fault STOP tries a reset and does not stop the drive. A reset that fails says nothing,
   * so the fault stays on display.
   */
  private stop() {
    const { drive } = this
    if (drive.state.faultCode) {
      if (drive.resetFault() && this.surface === 'dialog') this.say('End')
    } else if (drive.stop()) this.clearMessage()
    else this.refuse('STOP DISABLED')
  }

  private leave() {
    const { state } = this.drive
    // Must come before the menu changes: MODE in the group list returns to the page left earlier,
    // and after the next line it would turn that page too.
    if (state.menu === 'OUTPUT') state.displayPage = PAGES[(PAGES.indexOf(state.displayPage) + 1) % PAGES.length]!
    state.menu = state.menu === 'EDIT' ? 'PARAMETERS' : 'OUTPUT'
  }

  private enter() {
    const { drive } = this
    const { state } = drive
    // Limited to the two upper menus, since a new selection in PARAMETERS would jump to the
    // group's first row just before it is edited.
    const isAbove = state.menu === 'OUTPUT' || state.menu === 'GROUP'
    // The body goes back to where it was, the dialog begins with the group's first.
    if (isAbove && this.surface === 'dialog') this.select(state.selectedGroup)
    switch (state.menu) {
      case 'OUTPUT':
        state.menu = 'GROUP'
        return
      case 'GROUP':
        state.menu = 'PARAMETERS'
        return
      case 'PARAMETERS':
        if (parameterOf(state).readOnly) return this.refuse('READ ONLY')
        // Editing works on a copy, so MODE can leave it without a trace.
        state.editingValue = shownValue(state)
        state.menu = 'EDIT'
        return
      case 'EDIT':
        state.parameters[state.selectedParameter] = state.editingValue
        state.menu = 'PARAMETERS'
        // apply gets no arguments, so the new value has to be in the parameters before it is
        // called.
        drive.apply()
        this.say('End')
    }
  }

  private select(group: string) {
    const { state } = this.drive
    state.selectedGroup = group
    state.selectedParameter = groupParameters(group)[0]!.code
  }

  /**
   * The factor of a held key counts for the reference and for edited values; groups, parameters
   * and direction move one place a press. With factor 10, ▼ asks for 5 Hz less.
   */
  private adjust(direction: 1 | -1, factor: number) {
    const { drive } = this
    const { state } = drive
    switch (state.menu) {
      case 'OUTPUT':
        // Nobody changes a frequency that a fault covers.
        if (shownAlert(state)) return
        if (state.displayPage === 'F') drive.adjustReference(direction * factor * FREQUENCY_STEP)
        else if (state.displayPage === 'FRD') drive.setDirection(direction > 0 ? 'FWD' : 'REV')
        return
      case 'GROUP': {
        const groups = GROUPS.map(({ code }): string => code)
        return this.select(beside(groups, state.selectedGroup, direction))
      }
      case 'PARAMETERS': {
        const rows = groupParameters(state.selectedGroup)
        // Rows are found by identity. One that is not in the group has index -1, and either arrow
        // then leads to the group's first row.
        state.selectedParameter = beside(rows, parameterOf(state), direction).code
        return
      }
      case 'EDIT':
        state.editingValue = stepValue(parameterOf(state), state.editingValue, direction, factor)
    }
  }
}

/** Where the large keypad's knob has come to; `turn` counts its moves. */
export interface KnobTurn {
  knobPercent: number
  turn: number
}
export type PanelInput = KeyPress<Key> | KnobTurn
