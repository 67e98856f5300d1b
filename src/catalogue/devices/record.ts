/**
 * The device record: everything that is fixed about one type of device. The panel builds its devices from it, the
 * palette and the study centre list it, the wiring checker names terminals by it, and art/ draws its pictures.
 *
 * To add a device:
 * 1. Write its record in the file of its family (breakers.ts, buttons.ts ...), or start a family and list it in index.ts.
 * 2. The key is the type name that saved scenes carry; by its end, "Sprite", they know a device. Never rename it.
 * 3. Pins stand in file order: saved wires find their pin by its place in the list. Never reorder them.
 * 4. A pin's x, y is the top-left corner of its 10-unit dot. Its clamp is drawn around (x + 5, y + 5).
 * 5. `label` is what the checker calls a pin and, without a `mark`, also what is printed beside it.
 * 6. `images` names every picture once; `states` says which of them each state shows.
 * 7. List whatever code draws on top of the picture in `screens`, `bubbles` and `parts`: art/ keeps markings clear of it.
 * 8. Put the type name into its group in palette.ts and, if it has a study page, into study.ts.
 * 9. Draw it in art/devices/ (art/engine/drawing.ts tells how) and look at the contact sheet.
 * 10. Give it a row in its family in src/view/wiring/devices/: the class of its like, or a small one of its own.
 */
export interface DeviceRecord {
  /** Name in the palette. */
  readonly title: string
  /** Search code: the initials of the title's pinyin. */
  readonly code: string
  /** What diagrams name it by: KM1 is a contactor. */
  readonly letters?: string
  /** Other words that people search it by. */
  readonly alsoCalled?: string
  /** The panel holds at most this many of the type. */
  readonly limit?: number
  /** The panel holds at most one device of each limit group. */
  readonly limitGroup?: 'PLC' | 'VFD'

  /** Made for joining wires: any number of them may share a terminal. */
  readonly isJunction?: true
  /** What lies between its joined terminals is more than a contact: no DC source is shorted through it. */
  readonly resistsDc?: true

  /** Size on the panel, in scene units. */
  readonly width: number
  readonly height: number
  readonly pins: readonly Pin[]
  readonly groups?: readonly PinGroup[]
  /** Main poles, each from its upper to its lower pin, that switch together: a wire may go through any of them. */
  readonly poles?: readonly PinPair[]
  /** Numbers of two pins with a lamp, coil or winding between them: what draws current. Meters go by them. */
  readonly loads?: readonly PinPair[]
  /** What each load draws at the same voltage, against a lamp; as a coil, a hundredth, when absent. */
  readonly loadPower?: number
  /** Joined pins whose current the device measures. */
  readonly measures?: readonly PinPair[]
  /** Where a current that follows the measured one leaves and returns. */
  readonly induces?: PinPair
  /** Numbers of the terminals at which it gives a supply of its own, kept apart from the mains. */
  readonly secondary?: readonly number[]

  /** Key in the table of image sets. Types with the same key share their pictures. */
  readonly imageSet?: string
  /** Image name to file, in frame order. See `pictureAddress` for what the forms of the paths mean. */
  readonly images: Readonly<Record<string, string>>
  /** The image that stands for the device in the palette. */
  readonly thumb: string
  /** State to the image that it shows; several images play one after the other, `fps` a second. */
  readonly states: Readonly<Record<string, string | readonly string[]>>
  /** The state in which every device of the type starts; 'init' when it has no states. */
  readonly first: string
  readonly fps?: number

  /** Text that the panel writes beside the device. */
  readonly caption?: Caption
  /** Pictures that the panel moves on top of the body. */
  readonly parts?: Readonly<Record<string, MovingPart>>
  /** Places where the panel writes values, lights lamps or shows a screen. */
  readonly screens?: Readonly<Record<string, Box>>
  /** Message bubbles that the device shows in normal use and where they stand. One named like a state goes with that. */
  readonly bubbles?: Readonly<Record<string, Bubble>>
  /** Where a finger presses, by the name of what it operates; the whole device when absent. */
  readonly taps?: Readonly<Record<string, Box>>
  /** Wires run across the device, or only around these parts of it; around all of it when absent. */
  readonly obstacle?: false | readonly Box[]
}

export interface Pin {
  readonly x: number
  readonly y: number
  /** The checker's name for the terminal. Without it the checker says what is printed. */
  readonly label?: string
  /** What is printed beside the clamp, where that differs from the label. */
  readonly mark?: string
  /** How far a finger may miss the dot, on each side; 7 when absent. Terminals that stand close together take less. */
  readonly extendWidth?: number
  /** What the pin tells the wires that end on it. */
  readonly wire?: WireSettings
  /** Numbers (from 1) of the pins joined to this one inside the device, both ways unless `oneWay`. */
  readonly joins?: number | readonly number[]
  /** The states in which they are joined; always when absent. */
  readonly when?: string | readonly string[]
  readonly oneWay?: true
}

export interface WireSettings {
  /** Control wires are drawn thin, power wires thick. */
  readonly wireCircuitType?: 'control' | 'power'
  readonly wireDcPolarity?: 'positive' | 'negative'
  /** Makes the pin a terminal of the device's DC source of this name. */
  readonly wireDcSourceGroup?: string
  /** Volts between the terminals of that source. */
  readonly wireDcVoltage?: number
}

/** Two pins by their numbers, from 1. */
export type PinPair = readonly [number, number]

/** Terminals that the checker treats alike: ones that may be exchanged or, when bridged, ones joined inside the device. */
export interface PinGroup {
  /** Pin numbers, from 1. */
  readonly pins: readonly number[]
  /** Groups of one label do the same work at the same moment: any of them, taken as a whole, serves as well as another. */
  readonly label: string
  readonly bridged?: true
  /** COM first, then NO and NC. Its pins may be exchanged only while it serves as a contact with two ends. */
  readonly changeover?: true
}

/** A coil for AC, or one that takes DC either way round. */
export const coil = (...pins: [a1: number, a2: number]): PinGroup => ({ pins, label: '线圈' })

export interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

interface TextPlace {
  readonly x?: number
  readonly y?: number
  readonly width?: number
  readonly textAlign?: 'left' | 'center' | 'right'
}

export interface Caption extends TextPlace {
  readonly text: string
  /** What differs when the device is built turned by -90 degrees. */
  readonly minus90?: TextPlace
}

export interface Bubble {
  readonly text: string
  readonly x: number
  readonly y: number
  /** All is well: small and green. Faults are large and red. */
  readonly type?: 'works'
}

/** How large the panel writes them, and the room around the words. That all is well takes less: the device shows it too. */
export const BUBBLE_SIZES = {
  works: { fontSize: 10, padding: 2.5 },
  fault: { fontSize: 12, padding: 8 },
}

export interface MovingPart {
  /** Name in `images`, or a file that several types share. */
  readonly image: string
  /** Centre of the part on the device; it turns about this point. */
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** What is printed beside a pin. */
export const printedMark = (pin: Pin) => pin.mark ?? pin.label ?? ''

/** The devices of a family, by the names of their types. */
export type DeviceFamily = Readonly<Record<`${string}Sprite`, DeviceRecord>>
