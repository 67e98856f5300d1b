// What the address keypad offers for one parameter: areas, shapes, ranges, and whether the draft is a valid address.
import { isOctalArea } from './address.ts'
import { byteAreaWidth, DATA_TYPES, wholeRange } from './data-types.ts'
import { areaForDataType, dialectContext, presetRange } from './dialect-queries.ts'
import { coilTargetAreas, dialectAddressProfile, dialectProfile, writableBitAreasOf } from './dialects.ts'
import {
  allowedDataTypes,
  dataTypeAt,
  effectiveDataType,
  findInstructionDefinition,
  findParam,
  maxNibbles,
} from './instructions/index.ts'
import { INT32, siemensTimerBands, siemensTimerBandText } from './timers-counters.ts'
import type { DataType, LadderAction } from './types.ts'

/**
 * Describes the place that is being filled in and stays the same while the user types; what
 * changes is held in KeypadDraft. The functions below derive everything from these two.
 */
export interface KeypadContext {
  /**
   * Only numeric and compareOperand admit constants. A contact always asks for a bit, a scalar has
   * no areas at all, and movTarget removes the inputs from the bit groups.
   */
  kind: 'contact' | 'deviceRef' | 'numeric' | 'movTarget' | 'compareOperand' | 'scalar'
  title: string
  /** The parameter, or the field that holds the address ("timer", "ref"). */
  paramKey: string
  /**
   * May be in the shown or the stored form, since I1.3 and I11 open as the same draft.
   */
  value: string
  /**
   * Missing for places without an instruction. The parameter is then unknown, and the kind and the
   * dialect decide alone.
   */
  action?: LadderAction
  dialect: string
  /**
   * The value 'bit' forces a bit address even if the parameter itself is not declared as one.
   */
  areaKind?: 'bit' | 'word'
  /** Edge contacts may do without an address. */
  allowEmpty?: boolean
  constValue?: number
  /**
   * Outside Siemens this opens the draft as a bit group even when the value has no K prefix.
   */
  bitGroup?: boolean
  /** What a constant is compared with asks for its type. */
  constType?: DataType
  scalarUnit?: string
  scalarMin?: number
  scalarMax?: number
}

export type KeypadShape = DataType | 'bit'

/**
 * Keeps the user's entry as text, so that blank or invalid input can be held and reported. It is
 * turned into numbers only for checking.
 */
export interface KeypadDraft {
  dataType: DataType
  /** In the FX family "byte" is a group of bits. */
  shape: KeypadShape
  area: string
  /**
   * Written in the numbering of its area: for X and Y in the FX family, "10" means the ninth
   * device.
   */
  indexText: string
  /**
   * Used only for Siemens bits, where a blank counts as 0.
   */
  bitIndexText: string
  /**
   * Counts groups of four bits, so 4 covers 16 bits.
   */
  bitGroupWidth: number
}

export interface KeypadModel {
  /** Siemens: the data types that the instruction may take. */
  dataTypes: readonly DataType[]
  shapeOptions: { value: KeypadShape; label: string; enabled: boolean }[]
  areas: { area: string; label: string; enabled: boolean; description: string }[]
  /**
   * Empty unless the draft is a bit group; otherwise it runs from 1 to the widest group allowed.
   */
  bitGroupWidths: number[]
  isBitGroupMode: boolean
  isByteBitMode: boolean
  supportsConst: boolean
  /**
   * The summary repeats the error if there is one and shows the finished address otherwise.
   */
  preview: { ok: boolean; error: string; summary: string; detailLines: string[] }
  /**
   * In the notation of the address, so it may be octal or byte.bit.
   */
  maxIndexLabel: string
  helpTitle: string
  helpBody: string
}

const AREA_NAMES: Readonly<Record<string, string>> = {
  X: '输入继电器',
  Y: '输出继电器',
  M: '辅助继电器',
  S: '状态继电器',
  B: '位软元件',
  T: '定时器',
  C: '计数器',
  D: '数据寄存器',
  R: '扩展寄存器',
  W: '字软元件',
}
/**
 * Keyed by the area without its size letter, which areaDescription cuts off before the lookup.
 */
const SIEMENS_AREA_NAMES: Readonly<Record<string, string>> = {
  I: '输入映像区',
  Q: '输出映像区',
  M: '位存储区',
  V: '变量存储区',
  SM: '特殊存储区',
  S: '顺控继电器区',
  T: '定时器',
  C: '计数器',
}

function areaDescription(dialect: string, area: string): string {
  if (dialect !== 'siemens') return AREA_NAMES[area] ?? area
  // VD has a width of 4 bytes, so it is looked up as V and described with the double word suffix.
  // Areas without a width are looked up whole, and an unknown one is described by its own letters.
  const width = byteAreaWidth(area)
  const name = SIEMENS_AREA_NAMES[width ? area.slice(0, -1) : area] ?? area
  return width ? `${name} · ${{ 1: '字节', 2: '字', 4: '双字' }[width]}` : name
}

/**
 * T and C are absent because their bits are addressed by a plain number, without a byte and a bit.
 */
const BYTE_BIT_AREAS = new Set(['SM', 'I', 'Q', 'M', 'V', 'S'])
/**
 * Also fixes the order on the keypad. Areas that the dialect lacks are filtered out later.
 */
const BIT_GROUP_AREAS = ['X', 'Y', 'M', 'S']

/**
 * Undefined without an action, or when the paramKey names a field that is not a parameter, so
 * callers read it with optional chaining.
 */
const paramOf = ({ action, paramKey }: KeypadContext) => action && findParam(action.type, paramKey)

const isBitAddress = (context: KeypadContext) =>
  context.kind === 'contact' || context.areaKind === 'bit' || paramOf(context)?.areaKind === 'bit'

const allowsBitGroup = (context: KeypadContext) => maxBitGroupWidth(context) > 0

/**
 * Timers and counters are recognised by the name of the field, and each has exactly one area to
 * offer.
 */
const numberedArea = ({ dialect, paramKey }: KeypadContext): string | undefined => {
  const { timer, counter } = dialectAddressProfile(dialect)
  if (paramKey === 'timer') return timer
  return paramKey === 'counter' ? counter : undefined
}

const supportsConst = ({ kind }: KeypadContext) => kind === 'numeric' || kind === 'compareOperand'

/** Shapes between which the user chooses; a single one needs no choice but still tells what is asked for. */
function shapesOf(context: KeypadContext): { value: KeypadShape; label: string }[] {
  const types = (dataTypes: readonly DataType[]) =>
    dataTypes.map((value) => ({ value, label: DATA_TYPES[value].label }))
  // With no shapes at all, the draft later falls back to the data type or the plain word.
  if (context.kind === 'scalar' || numberedArea(context)) return []
  // Must precede the Siemens branch, since a bit is asked for in the same way in every dialect.
  if (isBitAddress(context)) return [{ value: 'bit', label: '位' }]
  if (context.dialect === 'siemens') {
    // A compared operand sets its own width, independent of what an instruction allows.
    if (context.kind === 'compareOperand') return types(['byte', 'word', 'dword'])
    return types(dataTypesOf(context))
  }
  const word = { value: 'word', label: '字软元件' } as const
  return allowsBitGroup(context) ? [{ value: 'byte', label: '位组合' }, word] : [word]
}

/** The types that the user may give the instruction by way of this parameter. */
function dataTypesOf(context: KeypadContext): readonly DataType[] {
  const { action, dialect } = context
  // 'own' marks a parameter that follows the type of its instruction. Any other parameter yields
  // an empty list, because its type is not the user's to change.
  return dialect === 'siemens' && action && paramOf(context)?.dataType === 'own' ? allowedDataTypes(action.type) : []
}

/**
 * Keeping both lists lets the keypad show an area greyed out instead of hiding it.
 */
interface AreaOffer {
  /** All that are shown; only those also in `enabled` can be chosen. */
  shown: readonly string[]
  enabled: readonly string[]
}

function bitAreaOffer(context: KeypadContext): AreaOffer {
  const { action, dialect } = context
  const profile = dialectProfile(dialect)
  const param = paramOf(context)
  // Starts from all bit areas, which is right for reading, and is narrowed for places that are
  // written or have special rules.
  let enabled = profile.bitAreas
  if (action?.type === 'coil' || action?.type === 'coilRange') {
    // The operation decides as well: a reset coil in fx also accepts T and C. A missing operation
    // counts as an output.
    enabled = coilTargetAreas(profile, String(action.op ?? 'out').toUpperCase())
  } else if (action && findInstructionDefinition(action.type)?.category === 'step') enabled = ['M']
  else if (action?.type === 'plsy') enabled = ['Y']
  else if (param?.role === 'write') enabled = writableBitAreasOf(profile)
  return { shown: profile.bitAreas, enabled }
}

function wordAreaOffer(context: KeypadContext, draft: Pick<KeypadDraft, 'dataType'>): AreaOffer {
  const { dialect } = context
  const param = paramOf(context)
  const { wordAreas } = dialectContext(dialect)
  if (dialect === 'siemens') {
    // A parameter with a fixed type overrides the type in the draft; only one marked 'own' follows
    // the user's choice.
    const fixed = param?.dataType === 'own' ? undefined : param?.dataType
    const row = DATA_TYPES[fixed ?? draft.dataType]
    // Sources can include areas that must not be written, so the role of the parameter picks the
    // list.
    const areas = param?.role === 'write' ? row.targets : row.sources
    return { shown: areas, enabled: areas }
  }
  // Any word may be read as a value, but results and blocks stand in the first area.
  if (!supportsConst(context)) return { shown: wordAreas, enabled: wordAreas.slice(0, 1) }
  // T and C can be read as values but are not offered for a preset.
  const areas = param?.key === 'preset' ? wordAreas : [...wordAreas, 'T', 'C']
  return { shown: areas, enabled: areas }
}

/**
 * The first matching case wins. Numbered devices have to be caught before bits and words, because
 * their field name settles the area regardless of the shape.
 */
function areaOffer(context: KeypadContext, draft: Pick<KeypadDraft, 'shape' | 'dataType'>): AreaOffer {
  const numbered = numberedArea(context)
  if (context.kind === 'scalar') return { shown: [], enabled: [] }
  if (numbered) return { shown: [numbered], enabled: [numbered] }
  if (isBitAddress(context)) return bitAreaOffer(context)
  if (!allowsBitGroup(context) || draft.shape !== 'byte') return wordAreaOffer(context, draft)
  const { bitAreas } = dialectProfile(context.dialect)
  const shown = BIT_GROUP_AREAS.filter((area) => bitAreas.includes(area))
  // Inputs cannot be the target of a move, so X remains visible but disabled.
  return { shown, enabled: context.kind === 'movTarget' ? shown.filter((area) => area !== 'X') : shown }
}

/**
 * Returns how many groups of four bits may be joined, with 0 meaning that no bit group is allowed.
 * A comparison handles 16 bits, hence 4.
 */
function maxBitGroupWidth({ action, dialect, kind, paramKey }: KeypadContext): number {
  if (kind === 'compareOperand') return dialect === 'fx' ? 4 : 0
  return action ? maxNibbles(dialect, action, paramKey) : 0
}

/**
 * About the largest finite value of a 32-bit floating-point number.
 */
const CONST_REAL = 3.4028235e38

/** The Siemens data type that a constant has in this place. */
function constantType(context: KeypadContext): DataType {
  // Without an action the type comes from the context, and a plain word is assumed if that is
  // silent too.
  const { action, paramKey, constType = 'word' } = context
  return action ? dataTypeAt(action, paramKey) : constType
}

export const isRealConstant = (context: KeypadContext) =>
  context.dialect === 'siemens' && constantType(context) === 'real'

/** What a constant may be. */
export function getNumericRange(context: KeypadContext): { min: number; max: number; label: string } {
  const { action, dialect, paramKey } = context
  const range = (width: 1 | 2 | 4, label: string) => ({ ...wholeRange(width), label })
  // Presets are settled first, because their limits depend on the timer or counter and not on a
  // data type.
  if (paramKey === 'preset' && action) {
    const preset = presetRange(dialect, action)
    // INT32 is compared by identity, so presetRange has to hand out that very object; an equal
    // copy would lose the double word label.
    return { ...preset, label: dialect === 'siemens' ? '字' : preset === INT32 ? '双字' : '十进制' }
  }
  if (isRealConstant(context)) return { min: -CONST_REAL, max: CONST_REAL, label: '实数' }
  if (dialect === 'siemens') {
    // Whole numbers are limited by the width of their type: a byte ends at 255.
    const { width } = DATA_TYPES[constantType(context)]
    return range(width, { 1: '字节', 2: '字', 4: '双字' }[width])
  }
  return dialect === 'fx' && action?.fxDouble ? range(4, '双字') : range(2, '十进制')
}

/** The parts of an address as people write it: K4X010, I1.3, VW100. */
function parseShown(value: string, dialect: string) {
  // K4X010 splits into width 4, area X and digits 010. The lookahead accepts the K prefix only if
  // a letter follows its digit. The number may be missing, so a bare area also parses.
  const match = /^(?:K([1-8])(?=[A-Z]))?([A-Z]+)(\d*)(?:\.([0-7]))?$/.exec(value.replace(/\s/g, '').toUpperCase())
  if (!match) return undefined
  const [, width, area, digits, bit] = match
  // 010 becomes 10, but the last digit is always kept, so 000 becomes 0.
  const number = digits!.replace(/^0+(?=\d)/, '')
  // A stored Siemens bit is a flat number.
  if (dialect === 'siemens' && area !== 'V' && BYTE_BIT_AREAS.has(area!) && bit === undefined && number) {
    // M13 becomes byte 1, bit 5. Values that already have a dot skip this step, and so does V,
    // whose number is taken as it stands.
    return { area: area!, number: String(Math.floor(Number(number) / 8)), bit: String(Number(number) % 8) }
  }
  // The bit is filled with 0 even where none is used; addressFromDraft writes it only for Siemens
  // bits.
  return { area: area!, number, bit: bit ?? '0', width: width ? Number(width) : undefined }
}

/**
 * Makes the first draft from the stored value. Type and shape have to be settled before the area,
 * because they decide which areas are enabled. A value that cannot be parsed opens at the first
 * enabled area.
 */
export function initAddressKeypadDraft(context: KeypadContext): KeypadDraft {
  const { action, dialect } = context
  const parsed = parseShown(context.value, dialect)
  const shapes = shapesOf(context)
  const width = parsed && byteAreaWidth(parsed.area)
  let dataType: DataType = dialect === 'siemens' && action ? effectiveDataType(action) : 'word'
  // An address such as VB7 tells its own width, which here outranks the type of the instruction.
  // The cast only satisfies the type checker; widths 2 and 4 occur as well.
  if (context.kind === 'compareOperand' && width) dataType = ({ 1: 'byte', 2: 'word', 4: 'dword' } as const)[width as 1]
  let shape: KeypadShape = dataType
  if (shapes[0]?.value === 'bit') shape = 'bit'
  else if (dialect !== 'siemens') shape = context.bitGroup || parsed?.width ? 'byte' : 'word'
  const { enabled } = areaOffer(context, { shape, dataType })
  // An area that is not allowed here is replaced by the first enabled one, while the number
  // already typed is kept.
  const known = parsed && enabled.includes(parsed.area)
  return {
    dataType,
    bitGroupWidth: parsed?.width ?? 1,
    shape,
    area: known ? parsed.area : (enabled[0] ?? 'D'),
    indexText: parsed ? parsed.number : context.allowEmpty ? '' : '0',
    bitIndexText: parsed?.bit ?? '0',
  }
}

/** The draft as people read it (I1.3); `normalizeSymbolAddress` makes the stored form of it (I11). */
export function addressFromDraft(context: KeypadContext, draft: KeypadDraft): string {
  const { enabled } = areaOffer(context, draft)
  // If the lookup for the data type yields nothing, the first enabled area is used, and D where
  // none is enabled.
  const area = areaForDataType(enabled, draft.area, draft.dataType) || (enabled[0] ?? 'D')
  const prefix = isBitGroupDraft(context, draft) ? `K${draft.bitGroupWidth}` : ''
  // While the number is blank, only the prefix and the area are shown.
  if (!draft.indexText) return prefix + area
  const bit = isByteBitDraft(context, draft) ? `.${draft.bitIndexText || '0'}` : ''
  return prefix + area + draft.indexText + bit
}

/**
 * The shape alone is not enough, since "byte" is an ordinary data type in Siemens.
 */
const isBitGroupDraft = (context: KeypadContext, draft: KeypadDraft) =>
  allowsBitGroup(context) && draft.shape === 'byte'
/**
 * Needs all three conditions: a Siemens timer bit has the shape of a bit but no byte part.
 */
const isByteBitDraft = ({ dialect }: KeypadContext, draft: KeypadDraft) =>
  dialect === 'siemens' && draft.shape === 'bit' && BYTE_BIT_AREAS.has(draft.area)

/** Keys that the keypad keeps disabled for an area. */
export const disabledDigits = (dialect: string, area: string): readonly string[] =>
  dialect !== 'siemens' && isOctalArea(area) ? ['8', '9'] : []

/**
 * X10 reads as 8 and M10 as 10. The digits 8 and 9 must be refused beforehand, because parseInt
 * would stop at them and turn an octal 18 into 1.
 */
const readIndex = (dialect: string, area: string, text: string) =>
  Number.parseInt(text || '0', dialect !== 'siemens' && isOctalArea(area) ? 8 : 10)

/** The highest device that the draft's form may name in its area. */
function highestIndex(context: KeypadContext, draft: KeypadDraft): number {
  // An area without a known bound allows only the number 0.
  const bound = dialectProfile(context.dialect).deviceBounds[draft.area] ?? 0
  const width = context.dialect === 'siemens' ? byteAreaWidth(draft.area) : undefined
  // The bound counts bytes and the value must fit completely: with 8191 as the last byte, a word
  // may start at 8191 - 2 + 1 = 8190.
  if (width) return bound - width + 1
  // Works likewise in bits. With a bound of 255, K4 covers 16 bits and may start no higher than
  // 240, which is X360.
  return isBitGroupDraft(context, draft) ? bound - 4 * draft.bitGroupWidth + 1 : bound
}

function indexLabel(context: KeypadContext, draft: KeypadDraft, index: number): string {
  // Index 255 is written as 31.7, from 31 * 8 + 7.
  if (isByteBitDraft(context, draft)) return `${Math.floor(index / 8)}.${index % 8}`
  // For octal areas the same 255 is written as 377.
  return index.toString(disabledDigits(context.dialect, draft.area).length ? 8 : 10)
}

/**
 * Returns the first problem found, or an empty text for a valid draft. The checks build on each
 * other: the text must be known to hold digits of the right numbering before it is converted and
 * compared with the bound.
 */
function draftError(context: KeypadContext, draft: KeypadDraft): string {
  const { area, indexText, bitIndexText } = draft
  const octal = disabledDigits(context.dialect, area).length > 0
  if (!areaOffer(context, draft).enabled.includes(area)) return `这里不能使用 ${area} 区`
  // Edge contacts may stay blank, so this ends the check without an error before anything is
  // converted.
  if (!indexText) return context.allowEmpty ? '' : '请输入地址编号'
  if (octal && /[89]/.test(indexText)) return 'FX 的 X/Y 地址按八进制编号，不能包含 8 或 9'
  if (!/^\d+$/.test(indexText)) return '地址编号只能是数字'
  const byteBit = isByteBitDraft(context, draft)
  if (byteBit && !/^[0-7]?$/.test(bitIndexText)) return '位号只能是 0-7'
  const number = readIndex(context.dialect, area, indexText)
  // Siemens bits are compared by their flat number: byte 32, bit 0 is 256 and exceeds a bound of
  // 255.
  const index = byteBit ? number * 8 + Number(bitIndexText || 0) : number
  const highest = highestIndex(context, draft)
  return index > highest ? `超出 ${area} 区范围，最大 ${indexLabel(context, draft, highest)}` : ''
}

/** In Siemens each kind of timer has numbers of its own. */
const timerBandsOf = ({ paramKey, dialect, action }: KeypadContext) =>
  paramKey === 'timer' && dialect === 'siemens' && action ? siemensTimerBands(action.type)?.bands : undefined

function examples(context: KeypadContext, draft: KeypadDraft): string {
  const { area } = draft
  // The permitted numbers help more than a sample address here, because they depend on the kind of
  // timer.
  if (timerBandsOf(context)) return `可用 ${siemensTimerBandText(context.action!.type)}`
  if (isBitGroupDraft(context, draft)) return `例如 K1${area}0、K2${area}0`
  return isByteBitDraft(context, draft) ? `例如 ${area}0.0、${area}1.3` : `例如 ${area}0、${area}10`
}

/**
 * Goes from the most specific case to the most general. Bit groups come before the octal hint, as
 * a group of X or Y would match both.
 */
function help(context: KeypadContext, draft: KeypadDraft): [title: string, body: string] {
  if (isBitGroupDraft(context, draft))
    return ['位组合', `选择后可用 K1-K${maxBitGroupWidth(context)} 组合连续位，常用于位组合教学。`]
  if (isByteBitDraft(context, draft)) return ['位地址', '西门子位地址使用 byte.bit，位号只能输入 0-7。']
  if (disabledDigits(context.dialect, draft.area).length)
    return ['八进制编号', 'X/Y 地址使用八进制编号，只能输入 0-7。']
  // By now the FX bit groups are dealt with, so a shape other than bit means a word device.
  if (draft.shape !== 'bit' && context.dialect !== 'siemens') {
    return ['字软元件', '选择字软元件地址，例如 D/T/C 等。']
  }
  return ['地址说明', areaDescription(context.dialect, draft.area)]
}

/**
 * Computes the complete view from the context and the draft without changing either, so it can be
 * called again after each key.
 */
export function buildAddressKeypadModel(context: KeypadContext, draft: KeypadDraft): KeypadModel {
  const { dialect } = context
  const { shown, enabled } = areaOffer(context, draft)
  const isBitGroupMode = isBitGroupDraft(context, draft)
  const error = draftError(context, draft)
  const [helpTitle, helpBody] = help(context, draft)
  // The areas keep the order of the offer, including disabled ones. For a Siemens timer,
  // maxIndexLabel is the end of the last band of its kind, which is 95 for tonr; other places use
  // the highest index that the draft's form allows.
  return {
    dataTypes: dataTypesOf(context),
    shapeOptions: shapesOf(context).map((shape) => ({ ...shape, enabled: true })),
    areas: shown.map((area) => ({
      area,
      label: area,
      enabled: enabled.includes(area),
      description: areaDescription(dialect, area),
    })),
    bitGroupWidths: isBitGroupMode ? Array.from({ length: maxBitGroupWidth(context) }, (_, width) => width + 1) : [],
    isBitGroupMode,
    isByteBitMode: isByteBitDraft(context, draft),
    supportsConst: supportsConst(context),
    preview: {
      ok: !error,
      error,
      summary: error || addressFromDraft(context, draft),
      detailLines: [examples(context, draft)],
    },
    maxIndexLabel: indexLabel(context, draft, timerBandsOf(context)?.at(-1)?.last ?? highestIndex(context, draft)),
    helpTitle,
    helpBody,
  }
}
