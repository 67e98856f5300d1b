// How an instruction reads on the screen: the texts of its box, and the single line that FX programs show instead.
import { isOctalArea } from '#plc/address.ts'
import { formatBitGroupOperand, formatOperand, isBitGroup } from '#plc/operands.ts'
import { timerPresetText } from '#plc/timers-counters.ts'
import type { Dialect, LadderAction, LadderBitGroup, LadderOperand } from '#plc/types.ts'
import type { InstructionDefinition } from './definition.ts'
import { mnemonicOf, typedMnemonicOf } from './mnemonics.ts'

type Field = keyof LadderAction | ''

/** One line of a box: a label and the field beside it, on the left and on the right. */
export type PictureRow = readonly [leftLabel: string, leftField?: Field, rightLabel?: string, rightField?: Field]

interface BoxStyle {
  /** "standard" when left out. */
  shape?: 'timerCounter' | 'compare' | 'step'
  symbolKind?: 'siemensMove' | 'siemensArithmetic' | 'siemensShift' | 'siemensPulse' | 'siemensShrb'
  footerColor?: string
  accentColor?: string
  /** The result flag at the right of a compare box. */
  compareResult?: { text: string; xOffset: number; fontSize: number }
  /** Input lanes below the first row. */
  branchLaneCount?: number
}

export interface Picture extends BoxStyle {
  rows: readonly PictureRow[]
  footers?: readonly [left: string, right: string]
  /** Inovance boxes of this kind have a style of their own; Siemens boxes always do. */
  inovanceStyle?: true
  /** Where the title of the 32-bit form begins with D. */
  doubleTitle?: 'fx' | 'family'
  /** FX family: the fields of the one-line form, in order. */
  inline?: readonly (keyof LadderAction)[]
}

export interface InstructionVisual extends Omit<BoxStyle, 'shape'> {
  shape: 'standard' | 'timerCounter' | 'compare' | 'step'
  variant?: 'siemens' | 'inovance'
  title: string
  detailLines: { leftLabel: string; leftValue: string; rightLabel: string; rightValue: string }[]
  footerLeft?: string
  footerRight?: string
}

export interface VisualFormatContext {
  dialect: Dialect
  /** An address as people read it on the device. */
  formatDeviceRef: (ref: string) => string
  formatOperand: (operand: LadderOperand) => string
}

interface PartColour {
  color: string
  /** Takes the colour of power while the instruction has it. All other parts keep theirs. */
  live?: true
}
export interface DrawnLine extends PartColour {
  kind: 'line'
  x1: number
  y1: number
  x2: number
  y2: number
  width: number
}
export interface DrawnText extends PartColour {
  kind: 'text'
  text: string
  /** The left end, the middle or the right end of the text, as `align` says. */
  x: number
  /** The top. */
  y: number
  align: 'left' | 'center' | 'right'
  fontSize: number
  bold?: true
  /** While the program runs, the text tells how many time bases have passed too: 23=T37. */
  timer?: { ref: string; baseMs: number }
}
/** An outline in path notation (M, L, C and Z), `color` is its stroke. */
export interface DrawnPath extends PartColour {
  kind: 'path'
  path: string
  width: number
  fill?: string
}
export interface DrawnBox extends PartColour {
  kind: 'box'
  x: number
  y: number
  width: number
  height: number
  /** Of the outline; 0 draws none. */
  strokeWidth: number
  fill: string
  cornerRadius: number
}
export type DrawnPart = DrawnLine | DrawnText | DrawnPath | DrawnBox

/** The finished drawing of an action, in the ladder's units from the top left of its box. */
export interface RenderArtifacts {
  /** Later parts lie on top. */
  parts: readonly DrawnPart[]
  /** Shows only while the instruction has power, under everything else, in the colour of power. */
  pulse?: { x: number; y: number; width: number; height: number }
  /** Where the branches that feed a box's input pins end, by the pin's name. */
  pins: Readonly<Record<string, { x: number; y: number }>>
}

/** What the layout knows about an action's box. */
export interface BoxLayout {
  width: number
  height: number
  /** How far the middle of the box lies below the rung's line. */
  verticalOffset: number
  /** Siemens boxes with side inputs: lanes between the first two pins that the rung's condition fills already. */
  offsetLanes?: number
  /** Further lanes that the conditions of the pins' own branches fill. */
  pinLanes?: Readonly<Record<string, number>>
}

const whole = (value: unknown, missing: number) => String(Math.trunc(Number(value ?? missing)) || 0)

/** M0~M2 for a result that fills several bits; X and Y go on from 7 to 10. */
export function formatRange(ref: string, count: number): string {
  const match = /^([A-Z]+)(\d+)$/i.exec(ref)
  if (!match || count <= 1) return ref
  const [area, digits] = [match[1]!.toUpperCase(), match[2]!]
  const radix = isOctalArea(area) ? 8 : 10
  const last = (Number.parseInt(digits, radix) + count - 1).toString(radix)
  return `${area}${digits}~${area}${radix === 8 ? last.padStart(digits.length, '0') : last}`
}

function fieldText(
  definition: InstructionDefinition,
  action: LadderAction,
  field: Field | undefined,
  { dialect, formatDeviceRef, formatOperand: operandText }: VisualFormatContext,
): string {
  if (!field) return ''
  const value = action[field]
  if (field === 'presetMs') return `${whole(value, 0)}ms`
  if (field === 'preset') {
    return definition.category === 'timer' ? timerPresetText(action, dialect) : formatOperand(action.preset, dialect)
  }
  const param = definition.params.find(({ key }) => key === field)
  if (param?.kind === 'numericOperand') return operandText(value as LadderOperand)
  if (isBitGroup(value)) return formatBitGroupOperand(value.nibbleCount, formatDeviceRef(value.ref))
  if (typeof value === 'string') {
    const text = formatDeviceRef(value)
    return typeof param?.span === 'number' ? formatRange(text, param.span) : text
  }
  return param?.kind === 'bitCount' ? whole(value, param.min ?? 0) : ''
}
function boxTitle(definition: InstructionDefinition, action: LadderAction, dialect: Dialect, picture: Picture): string {
  if (dialect === 'siemens') return typedMnemonicOf(definition, action)
  const isDouble = action.fxDouble && (picture.doubleTitle === 'family' || (picture.doubleTitle && dialect === 'fx'))
  return (isDouble ? 'D' : '') + mnemonicOf(definition, dialect)
}

function variantOf(definition: InstructionDefinition, dialect: Dialect, picture: Picture) {
  if (picture.shape === 'step' || definition.type === 'coil' || definition.type === 'coilRange') return undefined
  if (dialect === 'siemens') return 'siemens'
  return dialect === 'inovance-h' && picture.inovanceStyle ? 'inovance' : undefined
}

export function visualOf(
  definition: InstructionDefinition,
  action: LadderAction,
  context: VisualFormatContext,
): InstructionVisual {
  const picture = definition.picture(action, context.dialect)
  const { rows, footers, inovanceStyle: _, doubleTitle: __, inline: ___, ...style } = picture
  const variant = variantOf(definition, context.dialect, picture)
  return {
    shape: 'standard',
    ...style,
    ...(variant && { variant }),
    title: boxTitle(definition, action, context.dialect, picture),
    detailLines: rows.map(([leftLabel, leftField, rightLabel = '', rightField]) => ({
      leftLabel,
      leftValue: fieldText(definition, action, leftField, context),
      rightLabel,
      rightValue: fieldText(definition, action, rightField, context),
    })),
    ...(footers && { footerLeft: footers[0], footerRight: footers[1] }),
  }
}

/** "DMOV K100 D10"; nothing for instructions that always show their box. */
export function inlineTextOf(
  definition: InstructionDefinition,
  action: LadderAction,
  { dialect, formatDeviceRef }: Pick<VisualFormatContext, 'dialect' | 'formatDeviceRef'>,
): string | undefined {
  const picture = definition.picture(action, dialect)
  if (!picture.inline || dialect === 'siemens') return undefined
  const ref = (text: string) => formatDeviceRef(text.trim().toUpperCase())
  const words = picture.inline.map((field) => {
    const value = action[field]
    if (typeof value === 'string') return ref(value)
    if (isBitGroup(value)) return formatBitGroupOperand(value.nibbleCount, ref(value.ref))
    const operand = value as Exclude<LadderOperand, LadderBitGroup> | undefined
    if (typeof operand === 'object' && operand.kind === 'device') return ref(operand.ref)
    if (typeof operand === 'object') return `K${whole(operand.value, 0)}`
    const param = definition.params.find(({ key }) => key === field)
    return param?.kind === 'numericOperand' ? 'K0' : whole(value, param?.min ?? 0)
  })
  const prefix = action.fxDouble && picture.doubleTitle ? 'D' : ''
  return [prefix + mnemonicOf(definition, dialect), ...words].join(' ')
}
