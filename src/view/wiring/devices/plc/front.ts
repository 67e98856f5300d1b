/*
 * Draws the parts of a PLC's front that change, and the device's record decides by its `screens`
 * which of them exist and where. The constructor creates the shapes once, and the `show…` methods
 * afterwards only set fills, words and positions on them. Lamps and the mode text hang in
 * `lights`, while buttons and the run switch hang directly in `node`, so hiding the lights leaves
 * those in view. No state is kept beside the shapes: whether an input is lit is read back from the
 * colour of its lamp.
 */
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { Box, Group, type Rect, TextNode } from '#view/canvas/index.ts'
import type { inputMode } from './inputs.ts'

const DARK = '#2d3748'
const LIT = '#4ade80'

/** What the status lamps of either make show. */
export interface Status {
  powered: boolean
  running: boolean
  error: boolean
}

/**
 * The keys are names of `screens`, and a record without a name gets no such lamp. Whatever else
 * holds, nothing here lights without `powered`.
 */
const STATUS_LAMPS: Readonly<Record<string, (status: Status) => string>> = {
  // The larger make has one lamp for each way to be.
  status: ({ powered, running, error }) => (powered && running && !error ? LIT : DARK),
  stop: ({ powered, running }) => (powered && !running ? '#f87171' : DARK),
  power: ({ powered }) => (powered ? LIT : DARK),
  run: ({ powered, running }) => (powered && running ? LIT : DARK),
  battery: () => DARK,
  error: ({ powered, error }) => (powered && error ? '#ef4444' : DARK),
}

const BYTE = [0, 1, 2, 3, 4, 5, 6, 7]
/**
 * `from(8)` gives 8 to 15, the numbers of one row of eight.
 */
const from = (first: number) => BYTE.map((bit) => first + bit)
/** Which inputs or outputs the lamps of a row belong to, from the left. */
const LAMP_ROWS: Readonly<Record<string, readonly number[]>> = {
  inputs0: from(0),
  inputs1: from(8),
  inputs2: from(16),
  outputs0: from(0),
  outputs1: from(8),
  inputsA: [...from(0), ...from(16)],
  inputsB: from(8),
  outputsA: [...from(0), ...from(16)],
  outputsB: from(8),
}

const BUTTONS = {
  monitor: { text: '状态\n监视', fill: '#047857', stroke: '#6ee7b7', ink: '#d1fae5' },
  download: { text: '下载\n程序', fill: '#1d4ed8', stroke: '#93c5fd', ink: '#e0f2fe' },
} as const

/**
 * `textAt` is the x of the word within the track: the knob rests on the right while running, so
 * the word starts further left, at 4 instead of 12.
 */
const RUN_SWITCH = {
  run: { fill: '#22c55e', stroke: '#dcfce7', text: '运行', textAt: 4 },
  stop: { fill: '#ef4444', stroke: '#fee2e2', text: '停止', textAt: 12 },
}
const KNOB = 10

/** Lamps, buttons and words on the front of a PLC. Setting what they show already costs nothing. */
export class PlcFront {
  readonly node = new Group({ order: 3, hittable: false })
  /** Hidden while a finger carries the device. */
  private readonly lights = new Group()
  private readonly statusLamps: { lamp: Box; look: (status: Status) => string }[] = []
  /**
   * Keyed by the number of the input, not by its place in a row, so callers need not know how a
   * make arranges its lamps.
   */
  private readonly inputs = new Map<number, Box>()
  private readonly outputs = new Map<number, Box>()
  private readonly mode: TextNode
  private readonly showSwitch: ((runs: boolean) => void) | null

  constructor({ screens = {} }: DeviceRecord) {
    this.node.add(this.lights)
    for (const [name, look] of Object.entries(STATUS_LAMPS))
      if (screens[name]) this.statusLamps.push({ lamp: this.addLamp(screens[name]), look })
    for (const [name, numbers] of Object.entries(LAMP_ROWS)) {
      const row = screens[name]
      if (!row) continue
      const lamps = name.startsWith('inputs') ? this.inputs : this.outputs
      // Lamps are squares as high as the row, the first flush left and the last flush right. Eight
      // in a row of 94 by 10 get a pitch of (94 - 10) / 7 = 12, so the last spans 84 to 94.
      const pitch = (row.width - row.height) / (numbers.length - 1)
      // Place and number part ways in a double row: in `inputsA` place 8 is input 16.
      for (const [at, number] of numbers.entries())
        lamps.set(number, this.addLamp({ ...row, x: row.x + pitch * at, width: row.height }))
    }
    const mode = screens.mode!
    // The words fit the window of either make.
    this.mode = new TextNode({ ...mode, fontSize: mode.width < 100 ? 8.5 : 10, bold: true, verticalAlign: 'middle' })
    this.lights.add(this.mode)
    for (const name of ['monitor', 'download'] as const) this.node.add(button(screens[name]!, BUTTONS[name]))
    this.showSwitch = screens.runSwitch ? this.addRunSwitch(screens.runSwitch) : null
  }

  set isCarried(carried: boolean) {
    this.lights.visible = !carried
  }

  showStatus(status: Status) {
    for (const { lamp, look } of this.statusLamps) lamp.fill = look(status)
  }

  showMode({ text, fill }: ReturnType<typeof inputMode>) {
    this.mode.set({ text, fill })
  }

  showInput(number: number, on: boolean) {
    // The number must have a lamp on this device, otherwise the lookup yields undefined and this
    // throws.
    this.inputs.get(number)!.fill = on ? LIT : DARK
  }

  isInputLit(number: number): boolean {
    return this.inputs.get(number)!.fill === LIT
  }

  showOutput(number: number, on: boolean) {
    this.outputs.get(number)!.fill = on ? LIT : DARK
  }

  showRunSwitch(runs: boolean) {
    // Does nothing on a device without such a switch.
    this.showSwitch?.(runs)
  }

  private addLamp(place: Rect): Box {
    const lamp = new Box({ ...place, fill: DARK })
    this.lights.add(lamp)
    return lamp
  }

  private addRunSwitch(place: Rect) {
    const track = new Box({ ...place, cornerRadius: place.height / 2 })
    // The same gap is kept above, below and at the end where the knob rests. A track of 36 by 16
    // gives 3, so the knob sits at x 3 when stopped and at 36 - 10 - 3 = 23 when running.
    const margin = (place.height - KNOB) / 2
    const knob = new Box({ y: margin, width: KNOB, height: KNOB, cornerRadius: KNOB / 2, fill: '#f8fafc' })
    const word = { width: 20, height: place.height, fontSize: 8, bold: true, fill: '#ffffff' } as const
    const words = new TextNode({ ...word, align: 'center', verticalAlign: 'middle' })
    track.add(words, knob)
    this.node.add(track)
    return (runs: boolean) => {
      const { fill, stroke, text, textAt } = RUN_SWITCH[runs ? 'run' : 'stop']
      track.set({ fill, stroke })
      words.set({ x: textAt, text })
      knob.x = runs ? place.width - KNOB - margin : margin
    }
  }
}

function button(place: Rect, { text, fill, stroke, ink }: (typeof BUTTONS)[keyof typeof BUTTONS]): Box {
  const { width, height } = place
  const words = { width, height, text, fill: ink, fontSize: width < 44 ? 10 : 11, bold: true } as const
  const box = new Box({ ...place, fill, stroke, cornerRadius: 4 })
  box.add(new TextNode({ ...words, align: 'center', verticalAlign: 'middle' }))
  return box
}
