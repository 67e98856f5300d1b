import { Box } from '#view/canvas/index.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { isFreeLine, symbolSize } from '#view/schematic/model/symbol-shape.ts'

const SQUARE = { width: 22, height: 22, cornerRadius: 4, fill: '#ffffff', stroke: '#333333' }
const ROUND = { width: 14, height: 14, cornerRadius: 7, fill: '#0176FF', stroke: '#ffffff' }

/** By this a finger takes hold of a shape's size: at the far corner, or at a line's end. */
export class ShapeHandle extends Box {
  constructor({ symbolType }: SymbolJson) {
    const look = symbolType === 'TextSprite' || symbolType === 'ImageSprite' ? ROUND : SQUARE
    super({ ...look, strokeWidth: 2, hitSpread: 8, order: 30 })
  }

  follow(symbol: SymbolJson) {
    const { width, height } = symbolSize(symbol)
    const own = this.width
    // Frames have theirs inside, where no other symbol covers it.
    const out = own === SQUARE.width && !isFreeLine(symbol) ? own : own / 2
    this.x = width - out
    this.y = isFreeLine(symbol) ? (height - own) / 2 : height - out
  }
}
