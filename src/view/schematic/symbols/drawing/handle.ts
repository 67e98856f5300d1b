import { Box, type CanvasPointerEvent, type Gesture } from '#view/canvas/index.ts'
import { boxOf, isFreeLine, reshaped } from '#view/schematic/symbols/shapes.ts'
import { type SchemaSymbol, serializeSymbol } from '#view/schematic/symbols/symbol.ts'

/** "move" while a finger has the handle; then "end", or "cancel" if all is as it was. */
export type ReshapePhase = 'move' | 'end' | 'cancel'

const SIZE = 22
const SMALL = 14

/** The handle at a shape's far corner, or at a line's end: it writes the size into the symbol. */
export class ShapeHandle {
  readonly node: Box
  private readonly symbol: SchemaSymbol
  private readonly onReshape: (phase: ReshapePhase) => void
  private readonly size: number

  constructor(symbol: SchemaSymbol, onReshape: (phase: ReshapePhase) => void) {
    this.symbol = symbol
    this.onReshape = onReshape
    const isRound = symbol.symbolType === 'TextSprite' || symbol.symbolType === 'ImageSprite'
    this.size = isRound ? SMALL : SIZE
    this.node = new Box({
      width: this.size,
      height: this.size,
      cornerRadius: isRound ? SMALL / 2 : 4,
      fill: isRound ? '#0176FF' : '#ffffff',
      stroke: isRound ? '#ffffff' : '#333333',
      strokeWidth: 2,
      hitSpread: 8,
      order: 30,
    })
    this.node.on('press', (event) => {
      event.stop()
      event.claim(this.drag())
    })
    for (const name of ['tap', 'doubletap', 'longpress', 'dragstart'] as const)
      this.node.on(name, (event) => event.stop())
  }

  refresh() {
    const { symbol, size, node } = this
    const { width, height } = boxOf(symbol)
    if (isFreeLine(symbol)) node.set({ x: width - size / 2, y: (height - size) / 2 })
    else if (size === SMALL) node.set({ x: width - size / 2, y: height - size / 2 })
    else node.set({ x: width - size, y: height - size })
  }

  private drag(): Gesture {
    const { symbol, onReshape } = this
    const start = serializeSymbol(symbol)
    let moved = false
    return {
      move: (event: CanvasPointerEvent) => {
        moved = true
        Object.assign(symbol, reshaped(start, event.total()))
        onReshape('move')
      },
      up: () => moved && onReshape('end'),
      cancel: () => {
        Object.assign(symbol, start)
        onReshape('cancel')
      },
    }
  }
}
