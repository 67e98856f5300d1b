// How an instruction reads on the screen: the texts of its box, and the single line that FX programs show instead.
import { isOctalArea } from '#plc/address.ts'
import type { VisualFormatContext } from '#plc/display.ts'
import { formatBitGroupOperand, formatOperand, isBitGroup } from '#plc/operands.ts'
import { timerPresetText } from '#plc/timers-counters.ts'
import type { Dialect, LadderAction, LadderBitGroup, LadderOperand } from '#plc/types.ts'
import type { InstructionDefinition } from './definition.ts'
import { mnemonicOf, typedMnemonicOf } from './mnemonics.ts'
import type { InstructionVisual, Picture, PictureRow } from './picture.ts'

/**
 * Cuts off decimals without rounding, so 3.7 gives "3". Text that is no number gives "0" instead
 * of NaN.
 */
const whole = (value: unknown, missing: number) => String(Math.trunc(Number(value ?? missing)) || 0)

/** M0~M2 for a result that fills several bits; X and Y go on from 7 to 10. */
export function formatRange(ref: string, count: number): string {
  // Only letters followed directly by digits can be extended. A dotted Siemens bit such as M0.1,
  // or an address with its symbol in front, does not match and is returned unchanged.
  const match = /^([A-Z]+)(\d+)$/i.exec(ref)
  if (!match || count <= 1) return ref
  const [area, digits] = [match[1]!.toUpperCase(), match[2]!]
  const radix = isOctalArea(area) ? 8 : 10
  // X007 with a count of 3 is 7 + 2 = 9, which is 11 in octal and is padded to X011. With M0 the
  // same count ends at M2.
  const last = (Number.parseInt(digits, radix) + count - 1).toString(radix)
  return `${area}${digits}~${area}${radix === 8 ? last.padStart(digits.length, '0') : last}`
}

/**
 * Turns one field of a picture row into text. The order of the tests matters: presets come before
 * the general cases because they need their unit, and operands come before bit groups and strings
 * because the operand formatter also has to supply a text for a missing value.
 */
function fieldText(
  definition: InstructionDefinition,
  action: LadderAction,
  field: PictureRow[1],
  { dialect, formatDeviceRef, formatOperand: operandText }: VisualFormatContext,
): string {
  if (!field) return ''
  const value = action[field]
  if (field === 'presetMs') return `${whole(value, 0)}ms`
  // The same field name means a time for timers and a plain count for the rest, as in 50ms against
  // K3.
  if (field === 'preset') {
    return definition.category === 'timer' ? timerPresetText(action, dialect) : formatOperand(action.preset, dialect)
  }
  const param = definition.params.find(({ key }) => key === field)
  if (param?.kind === 'numericOperand') return operandText(value as LadderOperand)
  if (isBitGroup(value)) return formatBitGroupOperand(value.nibbleCount, formatDeviceRef(value.ref))
  if (typeof value === 'string') {
    const text = formatDeviceRef(value)
    // The address is formatted before it is extended, so that the end of the range copies the zero
    // padding of its start.
    return typeof param?.span === 'number' ? formatRange(text, param.span) : text
  }
  // A missing bit count shows the least value that its parameter allows; other fields without a
  // value stay blank.
  return param?.kind === 'bitCount' ? whole(value, param.min ?? 0) : ''
}
function boxTitle(definition: InstructionDefinition, action: LadderAction, dialect: Dialect, picture: Picture): string {
  if (dialect === 'siemens') return typedMnemonicOf(definition, action)
  // The value 'family' puts the D before the name in the whole FX family, while any other truthy
  // value does so in the fx dialect alone.
  const isDouble = action.fxDouble && (picture.doubleTitle === 'family' || (picture.doubleTitle && dialect === 'fx'))
  return (isDouble ? 'D' : '') + mnemonicOf(definition, dialect)
}

function variantOf(definition: InstructionDefinition, dialect: Dialect, picture: Picture) {
  // This test must come first, otherwise Siemens steps and coils would receive the Siemens variant
  // as well.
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
  // Pulls out the keys that only steer the building, so that they do not end up in the visual
  // through the rest spread.
  const { rows, footers, inovanceStyle: _, doubleTitle: __, inline: ___, ...style } = picture
  const variant = variantOf(definition, context.dialect, picture)
  // The default shape stands before the spread so that a picture can replace it. The optional keys
  // are spread in only when they have a value, which keeps them absent instead of undefined.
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
  // Stored text may carry blanks or lower-case letters, and it is tidied before the formatter sees
  // it.
  const ref = (text: string) => formatDeviceRef(text.trim().toUpperCase())
  const words = picture.inline.map((field) => {
    const value = action[field]
    if (typeof value === 'string') return ref(value)
    if (isBitGroup(value)) return formatBitGroupOperand(value.nibbleCount, ref(value.ref))
    const operand = value as Exclude<LadderOperand, LadderBitGroup> | undefined
    if (typeof operand === 'object' && operand.kind === 'device') return ref(operand.ref)
    if (typeof operand === 'object') return `K${whole(operand.value, 0)}`
    // Only numbers and missing values get this far. A missing operand is written as K0, and a
    // missing count takes its parameter's minimum.
    const param = definition.params.find(({ key }) => key === field)
    return param?.kind === 'numericOperand' ? 'K0' : whole(value, param?.min ?? 0)
  })
  // Any doubleTitle is enough for the prefix here, whereas the box title also looks at the
  // dialect.
  const prefix = action.fxDouble && picture.doubleTitle ? 'D' : ''
  return [prefix + mnemonicOf(definition, dialect), ...words].join(' ')
}
