import { SYMBOLS } from '#catalogue/symbols/index.ts'
import { pictureAddress } from '#records/work-pictures.ts'
import type { Point, ShapeFields, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { GRID, isFreeLine, symbolSize, turned, turnPoint } from '#view/schematic/model/symbol-shape.ts'
import { estimateTextHeight, estimateTextWidth, SMALLEST_TEXT_BOX } from '#view/schematic/model/text-size.ts'

/** Boxes, free lines, texts and pictures: whoever draws them gives them their size. */
export const isShape = ({ symbolType }: Pick<SymbolJson, 'symbolType'>) => SYMBOLS[symbolType].pins.length === 0

const SMALLEST = 28
const SMALLEST_PICTURE = 20

const positive = (value: unknown, least: number): number | undefined =>
  Number.isFinite(Number(value)) && Number(value) > 0 ? Math.max(least, Number(value)) : undefined

/** What is known of a symbol, which need not be placed yet. */
type Described = Partial<SymbolJson> & Pick<SymbolJson, 'symbolType'>

/** The fields that a shape has besides all others, complete; nothing for symbols of a fixed size. */
export function shapeFields(record: Described): Partial<SymbolJson> {
  const { symbolType, width, height, lineLength } = record
  if (!isShape(record)) return {}
  if (isFreeLine(record)) return { lineLength: Math.max(SMALLEST, Number(lineLength || width) || 84) }
  if (symbolType === 'TextSprite') return { ...textFields(record), data: undefined }
  if (symbolType === 'ImageSprite') return { ...pictureFields(record), data: undefined }
  return { width: Math.max(SMALLEST, Number(width) || 84), height: Math.max(SMALLEST, Number(height) || 56) }
}

function pictureFields(record: Described): ShapeFields {
  const { cloudImgUrl, imgUrl, uploaded = false } = { ...record, ...(record.data as ShapeFields) }
  const size = { width: Number(record.width) || 100, height: Number(record.height) || 100 }
  return { ...size, imgUrl: pictureAddress({ cloudImgUrl, imgUrl }), cloudImgUrl: cloudImgUrl ?? '', uploaded }
}

/** A box that no hand has drawn is at least as large as its words. */
function textFields(record: Described): ShapeFields {
  const fields = { ...record, ...record.data } as Record<string, unknown>
  const docText = String(fields.docText || '新建文本')
  const docFontSize = positive(fields.docFontSize, 1) ?? 14
  const manualSize =
    fields.manualSize === true || (fields.manualSize === undefined && fields.textBoxManualSize === true)
  const size = (stored: unknown, needed: number) => {
    const own = positive(stored, SMALLEST_TEXT_BOX)
    return manualSize ? (own ?? needed) : Math.max(own ?? 0, needed)
  }
  const width = size(fields.width, estimateTextWidth(docText, docFontSize))
  const height = size(fields.height, estimateTextHeight(docText, docFontSize, width))
  return { docText, docFontSize, docFill: String(fields.docFill || '#111827'), width, height, manualSize }
}

const snapSize = (size: number) => Math.max(SMALLEST, Math.round(size / GRID) * GRID)

/** What becomes of a shape whose handle was moved on the sheet by so much since it stood as in `start`. */
export function reshaped(start: SymbolJson, moved: Point): Partial<SymbolJson> {
  const { symbolType, rotation = 0 } = start
  if (isFreeLine(start)) return drawnOut(start, moved)
  const { width, height } = symbolSize(start)
  const { x, y } = turnPoint(moved, { x: 0, y: 0 }, -rotation)
  if (symbolType === 'TextSprite') {
    const size = { width: Math.max(SMALLEST_TEXT_BOX, width + x), height: Math.max(SMALLEST_TEXT_BOX, height + y) }
    return { ...size, manualSize: true }
  }
  if (symbolType !== 'ImageSprite') return { width: snapSize(width + x), height: snapSize(height + y) }
  const scale = Math.max(SMALLEST_PICTURE, width + x) / width
  return heldByCorner(start, { width: width * scale, height: height * scale })
}

/** The line's beginning stays, its end follows the finger. */
function drawnOut({ lineLength = 0, rotation = 0 }: SymbolJson, moved: Point): Partial<SymbolJson> {
  const end = turnPoint({ x: lineLength, y: 0 }, { x: 0, y: 0 }, rotation)
  const [dx, dy] = [end.x + moved.x, end.y + moved.y]
  const length = Math.hypot(dx, dy)
  if (length < 0.0001) return { lineLength: SMALLEST }
  return { lineLength: Math.max(SMALLEST, length), rotation: turned((Math.atan2(dy, dx) * 180) / Math.PI) }
}

/** A turned box turns about its middle, which moves as it grows: its first corner stays where it is seen. */
function heldByCorner(start: SymbolJson, size: { width: number; height: number }): Partial<SymbolJson> {
  const { x, y, rotation = 0 } = start
  const cornerOf = (box: typeof size) => turnPoint({ x, y }, { x: x + box.width / 2, y: y + box.height / 2 }, rotation)
  const [from, to] = [cornerOf(symbolSize(start)), cornerOf(size)]
  return { ...size, x: x + from.x - to.x, y: y + from.y - to.y }
}
