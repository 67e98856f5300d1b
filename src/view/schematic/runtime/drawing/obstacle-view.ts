/*
 * Draws a red box for each obstacle and a label on each blocked line, in a group that is emptied
 * and filled again on each `follow`. `SheetView` calls that after it has laid the lines, so the
 * picture keeps up with the sheet.
 */
import { Box, Group, TextNode } from '#view/canvas/index.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { obstacleOf } from '#view/schematic/wires/obstacles.ts'
import { editableSegments } from '#view/schematic/wires/segment-handles.ts'

const BOX = { fill: 'rgba(239,68,68,0.12)', stroke: 'rgba(220,38,38,0.95)', strokeWidth: 1 } as const
const LABEL = {
  text: 'NO PATH',
  fontSize: 12,
  bold: true,
  fill: '#c2410c',
  background: 'rgba(255,237,213,0.96)',
  padding: 4,
  cornerRadius: 4,
} as const

/** For developers: what lines are led around, and the lines that found no way. */
export class ObstacleView {
  private readonly sheet: Sheet
  private readonly group = new Group({ order: 60, hittable: false, visible: false })

  constructor(ground: Group, sheet: Sheet) {
    this.sheet = sheet
    ground.add(this.group)
  }

  setVisible(visible: boolean) {
    this.group.visible = visible
    // What was drawn before it was hidden may be out of date, so showing it draws it anew.
    this.follow()
  }

  follow() {
    // While hidden, changes of the sheet cost nothing here.
    if (!this.group.visible) return
    const { symbols, lineManager } = this.sheet
    this.group.clear()
    for (const symbol of symbols.values()) {
      const box = obstacleOf(symbol)
      if (!box) continue
      const size = { width: box.maxX - box.minX, height: box.maxY - box.minY }
      this.group.add(new Box({ ...BOX, x: box.minX, y: box.minY, ...size }))
    }
    for (const line of lineManager.getAll()) {
      if (!line.isBlocked) continue
      const segments = editableSegments(lineManager.anchorsOf(line))
      // Of several equally long stretches the first is kept.
      const longest = segments.reduce((long, segment) => (segment.length > long.length ? segment : long))
      const label = new TextNode(LABEL)
      // Measured before it is placed, since centring needs its size. With the middle at 100, 50
      // and a label of 60 by 20 it goes to 70, 30.
      const { width, height } = label.box()
      label.set({ x: longest.middle.x - width / 2, y: longest.middle.y - 10 - height / 2 })
      this.group.add(label)
    }
  }
}
