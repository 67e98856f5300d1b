/**
 * The symbol record: everything that is fixed about one kind of schematic symbol. The view builds its symbols from it,
 * the picker lists it, and the circuit solver and the checker read its contacts.
 *
 * To add a kind:
 * 1. Write its record in the file of its picker group, at its place in the picker.
 * 2. The key is the `symbolType` that saved scenes carry. Never rename it.
 * 3. Pins stand in the order of a stored symbol's `pinIds`. Never reorder them.
 * 4. Pins lie on whole steps of the drawing grid (14), so that wires meet them straight.
 * 5. `images` names its pictures, the one at rest first; `states` says which of them each state shows, the first state
 *    first.
 * 6. `contacts` and `positions` say what conducts inside it; `load` by which rule it works, between its first pins.
 * 7. The checker, the run and the sounds ask its record what it is, not its name. Say what the fields above leave open:
 *    `senses` where a quantity moves it and no hand, `guard` where it protects or isolates a circuit; `socket`, `measures`,
 *    `spareWays` and `sound` for the few kinds that need them.
 * 8. Draw it in its family in drawings/, as strokes: the view shows them, and art/ makes the picker's pictures of them.
 *    `node art/sheet.mjs NAME` shows them side by side.
 * 9. One with a `label` but no device asks for its tag (`requiresTag`). palette.test.ts names the few that may go without.
 */
export interface SymbolRecord {
  /** What a symbol without a tag is called. */
  readonly name: string
  readonly role: SymbolRole
  readonly width: number
  readonly height: number
  readonly pins: readonly SymbolPin[]
  /** Where its tag is written; nowhere when absent. */
  readonly label?: LabelPlace
  /** The middle of what appears on it while it works: that it is energised or has tripped, or the seconds left. */
  readonly badge?: { readonly x: number; readonly y: number }

  /** The device that it is part of. */
  readonly deviceType?: DeviceType
  /** The devices that it may be part of, where the tag decides. */
  readonly deviceTypes?: readonly DeviceType[]
  /** The tag of a stored symbol that has none. */
  readonly tag?: string

  /** Files in the symbol folder, without their ending. Symbols that the view draws itself have none but a `preview`. */
  readonly images?: readonly string[]
  /** State to the picture that it shows; several play one after the other. */
  readonly states?: Readonly<Record<string, number | readonly number[]>>
  /** What each state is called while somebody follows the current; nothing is said of states without a word. */
  readonly words?: Readonly<Record<string, string>>

  readonly contacts?: readonly Contact[]
  /**
   * For switches that keep a position of their own: the pins that each position joins. One that has `contacts` too
   * follows its device while it is bound to one.
   */
  readonly positions?: Readonly<Record<string, readonly PinPair[]>>
  /** What stays joined on the way from one position to the next; the old position's pins when absent. */
  readonly turning?: readonly PinPair[]
  readonly load?: LoadKind
  /** How a finger works it: held down, or switched over by each tap. */
  readonly hand?: 'momentary' | 'toggle'

  /**
   * On the real machine no hand moves it but a quantity, such as a level, a pressure or a temperature. To the checker it is
   * none of the buttons, as little as a limit switch is, and it may start the machine by itself.
   */
  readonly senses?: true
  /**
   * What keeps people and wires behind it safe. The checker takes it for closed, as it is while the circuit works. An
   * isolator is a breaker, too; 'rcd' is one that compares the currents in its poles.
   */
  readonly guard?: 'fuse' | 'breaker' | 'rcd'
  /** Where something can be plugged in: the two terminals between which that takes its current. */
  readonly socket?: PinPair
  /** Between which pins it takes the current that a current transformer gives. */
  readonly measures?: readonly PinPair[]
  /** It has more ways than most circuits use: the checker asks for one that is wired through, not for every terminal. */
  readonly spareWays?: true
  /**
   * What a finger moves clicks: a breaker and a contactor in their own ways, all else as a button. 'lever' sounds thrown
   * rather than pressed; 'none' is silent, as knobs, limit switches and emergency stops have always been; what has 'buzz'
   * is heard as long as it works.
   */
  readonly sound?: 'lever' | 'buzz' | 'none'

  /** How the picker offers it; not at all when absent. */
  readonly picker?: PickerRecord
}

interface PickerRecord {
  /** The record's name when absent. */
  readonly title?: string
  readonly desc: string
  /** Letters of the tag that a new symbol is offered. By them a tag also tells the kind of its device. */
  readonly prefix?: string
  /** A new symbol is placed with a tag of its own, which the user is asked for. */
  readonly requiresTag?: true
  /** The first picture when absent. */
  readonly preview?: string
}

export interface SymbolPin {
  readonly x: number
  readonly y: number
  /** What is printed beside the terminal. */
  readonly mark?: string
  /** Side of the square in which a finger meets the pin; 24 when absent. */
  readonly hitSize?: number
  /** Alignment guides pass it over. */
  readonly guideIgnore?: true
}

export interface LabelPlace {
  readonly at: 'top' | 'left' | 'left-bottom'
  /** Left edge of the text box; the box ends at the symbol's edge when absent. */
  readonly x?: number
  /** 36 when absent. */
  readonly width?: number
}

/** Places in `pins`. */
export type PinPair = readonly [number, number]

/** A way for the current inside a symbol. */
export interface Contact {
  readonly from: number
  readonly to: number
  /** The flag of the bound device that closes it; always closed when absent. */
  readonly when?: ContactCondition
  /** "diode": phases and DC+ that way, N and DC- the other way. */
  readonly direction?: 'diode'
  /** What gets through has lost some of its voltage: no short circuit leads this way. */
  readonly resists?: true
}

/** Which contacts of a device are closed. */
export type ContactFlag =
  | 'switchClosed'
  | 'mainClosed'
  | 'noClosed'
  | 'ncClosed'
  | 'frNoClosed'
  | 'frNcClosed'
  | 'timeDelayNoClosed'
  | 'timeDelayNcClosed'

export type ContactCondition = `device.${ContactFlag}`

export type LoadKind =
  | 'coil'
  | 'lamp'
  | 'indicator'
  | 'voltmeter'
  | 'motor_3phase'
  | 'star_delta_motor'
  | 'two_speed_motor'
  | 'current_transformer'
  | 'three_phase_autotransformer'
  | 'single_phase_transformer'
  | 'switching_power_supply'
  | 'rectifier_bridge'

export type SymbolRole =
  | 'origin'
  | 'switch'
  | 'coil'
  | 'no'
  | 'nc'
  | 'time_delay_no'
  | 'time_delay_nc'
  | 'main'
  | 'fr_control'
  | 'motor'
  | 'lamp'
  | 'other'

export type DeviceType =
  | 'switch'
  | 'spdt_switch'
  | 'emergency_switch'
  | 'limit_switch'
  | 'contactor'
  | 'relay'
  | 'solenoid_valve'
  | 'overload'
  | 'timer'
  | 'off_delay_timer'
  | 'circuit_breaker'
  | 'isolation_switch'

/** What a wire can carry. TA kinds come from current transformers, each from the phase it names. */
export type PowerKind =
  'PE' | 'TA' | 'TA_L' | 'TA_L1' | 'TA_L2' | 'TA_L3' | 'DC_NEG' | 'DC_POS' | 'N' | 'L' | 'L1' | 'L2' | 'L3'

/** Pins of a row of poles: all upper ones from left to right, then all lower ones. Each pole conducts down its column. */
export const columns = (xs: readonly number[], bottom: number, when?: ContactCondition) => ({
  pins: [...xs.map((x) => ({ x, y: 0 })), ...xs.map((x) => ({ x, y: bottom }))],
  contacts: xs.map((_, i): Contact => ({ from: i, to: xs.length + i, ...(when && { when }) })),
})

/** Pins pole by pole from left to right, the upper one first. */
export const polePins = (xs: readonly number[], bottom: number): SymbolPin[] =>
  xs.flatMap((x) => [
    { x, y: 0 },
    { x, y: bottom },
  ])

/** Joins the pins of each of these poles, counted from 0, where pins stand pole by pole. */
export const poles = (...numbers: number[]): PinPair[] => numbers.map((pole) => [2 * pole, 2 * pole + 1])

export const LEFT: LabelPlace = { at: 'left' }
export const TOP: LabelPlace = { at: 'top' }
export const OFF_ON = { off: 0, on: 1 } as const
export const OPEN_CLOSED = { open: 0, closed: 1 } as const
export const CLOSED_OPEN = { closed: 0, open: 1 } as const

/** What a contact or a breaker is said to be. */
export const SWITCHED = { closed: '闭合', on: '闭合', open: '断开', off: '断开' } as const

/** The pictures of a kind that differ by their last number. */
export const frames = (stem: string, count: number) => Array.from({ length: count }, (_, i) => `${stem}-${i}`)
