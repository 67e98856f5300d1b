/*
 * Picks a way to draw a symbol from its type and pairs the resulting node with a function that
 * brings it up to the symbol's current fields. The node stays the same object for the life of the
 * body, so its owner adds it once and changes happen inside it. Sources and wire nodes are
 * finished when built; other kinds get their content or measures at `refresh`, which therefore has
 * to run once before they show properly.
 */
import { changeOverDrawing, LINE_WEIGHT, sourceDrawing, symbolDrawing } from '#catalogue/symbols/drawings/index.ts'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { Box, Ellipse, Group, type Node, Polyline, TextNode } from '#view/canvas/index.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { clampSwitchPosition, normalizeChangeOverSwitchConfig } from '#view/schematic/model/switch-config.ts'
import { POSITION_PITCH, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import { positionNames, shownState } from '#view/schematic/symbols/status.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { drawMarks } from './marks.ts'
import { Pictures } from './pictures.ts'

/** What a symbol looks like by itself: without its tag, its terminals and all that is shown about it. */
export interface Body {
  readonly node: Node
  refresh(symbol: SchemaSymbol, device: DeviceState | undefined): void
}

const INK = '#333333'
const outline = { stroke: INK, strokeWidth: LINE_WEIGHT, hittable: false }
const dashes = (symbolType: string) => (symbolType.startsWith('dashed') ? [8, 6] : null)

/**
 * The type is read here once, so a symbol that changes its type needs a new body. The same holds
 * for the power of a source, because `still` has a `refresh` that does nothing.
 */
export function bodyOf(symbol: SchemaSymbol): Body {
  switch (symbol.symbolType) {
    case 'power':
    case 'pe_point':
      return still(drawMarks(sourceDrawing(symbol.originPower ?? 'L', symbol.symbolType === 'pe_point')))
    case 'wire_node':
      return still(new Ellipse({ x: 17, y: 17, width: 8, height: 8, fill: '#16181a', hittable: false }))
    case 'configurable_change_over_switch':
      return changeOver()
    case 'dashed_box':
    case 'solid_box':
      return framed(symbol)
    case 'dashed_line':
    case 'solid_line':
      return lined(symbol)
    case 'TextSprite':
      return written()
    case 'ImageSprite':
      return pictured()
    default:
      return drawn(symbol)
  }
}

const still = (node: Node): Body => ({ node, refresh: () => {} })

function drawn({ symbolType }: SchemaSymbol): Body {
  const { states = {} }: SymbolRecord = SYMBOLS[symbolType]
  const node = new Pictures((frame) => symbolDrawing(symbolType, frame))
  // The catalogue maps a state to one frame or to several that play in turn; a state without an
  // entry falls back to frame 0.
  return { node, refresh: (symbol, device) => node.show(states[shownState(symbol, device)] ?? 0) }
}

function changeOver(): Body {
  const node = new Group({ hittable: false })
  let shown = ''
  const refresh = (symbol: SchemaSymbol) => {
    const config = normalizeChangeOverSwitchConfig(symbol.switchConfig)
    const current = clampSwitchPosition(symbol.switchPosition, config)
    // Compared as text, so equal settings in a new object do not cause a redraw.
    const wanted = JSON.stringify([config, current])
    if (wanted === shown) return
    shown = wanted
    const columnX = (position: number) => POSITION_PITCH * (1 + position)
    // Three positions give middle 1, so the contact columns are those of positions 1 and 2; two
    // positions give 0 and 1. With a single position the `Math.min` below keeps both columns on
    // position 0.
    const middle = Math.floor((config.positionCount - 1) / 2)
    const drawing = changeOverDrawing({
      ...symbolSize(symbol),
      labels: positionNames(symbol),
      current,
      rows: config.contacts,
      left: columnX(middle),
      right: columnX(Math.min(middle + 1, config.positionCount - 1)),
      radius: 7,
      dot: [18, 4.5],
    })
    // Without this the earlier drawing would stay under the new one.
    node.clear()
    node.add(drawMarks(drawing))
  }
  return { node, refresh }
}

function framed({ symbolType }: SchemaSymbol): Body {
  const node = new Box({ ...outline, cornerRadius: 2, dash: dashes(symbolType) })
  return { node, refresh: ({ width = 0, height = 0 }) => node.set({ width, height }) }
}

function lined({ symbolType }: SchemaSymbol): Body {
  const { height } = SYMBOLS[symbolType]
  const node = new Polyline({ ...outline, cap: 'round', dash: dashes(symbolType) })
  let length = 0
  const refresh = ({ lineLength = 0 }: SchemaSymbol) => {
    if (length === lineLength) return
    length = lineLength
    // Half the catalogue height keeps the stroke on the axis about which `SymbolView` turns a free
    // line.
    node.points = [0, height / 2, length, height / 2]
  }
  return { node, refresh }
}

function written(): Body {
  const node = new TextNode({ lineHeight: 1.35, hittable: false })
  const refresh = ({ docText = '', docFontSize = 14, docFill = INK, width = 0, height = 0 }: SchemaSymbol) => {
    node.set({ text: docText, fontSize: docFontSize, fill: docFill, width, height })
  }
  return { node, refresh }
}

function pictured(): Body {
  const node = new Box({ hittable: false })
  // Starts as undefined, which `imgUrl` cannot be after its default, so the first refresh sets a
  // fill even when there is no picture.
  let shown: string | undefined
  const refresh = ({ width = 0, height = 0, imgUrl = '' }: SchemaSymbol) => {
    node.set({ width, height })
    if (shown === imgUrl) return
    shown = imgUrl
    node.fill = shown ? { image: shown } : '#e5e7eb'
  }
  return { node, refresh }
}
