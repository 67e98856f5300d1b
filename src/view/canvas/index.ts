/**
 * The drawing layer of the editors: a tree of nodes that pans and zooms, and fingers that find them. The tree lives
 * without a browser, so models and their gestures run in a plain test.
 *
 *     const app = new CanvasApp({ container, view: { minScale: 0.3, maxScale: 2 } })
 *     const lamp = new Box({ x: 40, y: 60, width: 80, height: 80, fill: 'white', draggable: true })
 *     app.scene.add(lamp)                         // pans and zooms; `app.overlay` stays fixed above it
 *     lamp.add(new TextNode({ text: 'HL1', y: -20, hittable: false }))
 *     lamp.fill = 'gold'                          // plain properties; the next frame shows it
 *     lamp.on('tap', (event) => event.stop())     // events climb from the node to `app`
 *     const pins = new PinTable()                 // thousands of terminals that cost no node each
 *     pins.add(lamp, { x: 40, y: 80 })
 *     pins.on('press', (event) => event.claim({ move: (e) => draw(event.pin, e.at()), up: join, cancel: undo }))
 *     app.scene.fit('page', [0, 20, 20, 10])
 *
 * In tests: `new CanvasApp({ width: 390, height: 700 })`, `app.pointer('down', { x, y })`, `app.advance(500)`.
 */
export { CanvasApp } from './app.ts'
export * from './geometry.ts'
export { ImageRegistry } from './images.ts'
export type { Pen } from './screen/pen.ts'
export type { PngPicture } from './screen/snapshot.ts'
export { SelectionFrame } from './selection-frame.ts'
export type { CanvasPointerEvent, Gesture, PointerEvents } from './touch/pointer-event.ts'
export { Group } from './tree/group.ts'
export { ImageNode, type ImageProps } from './tree/image.ts'
export { Layer } from './tree/layer.ts'
export { CENTRE, type Hit, Node } from './tree/node.ts'
export { Pin, PinTable } from './tree/pins.ts'
export { ScrollBox } from './tree/scroll-box.ts'
export type { StrokeLayer } from './tree/shape.ts'
export { Shape } from './tree/shape.ts'
export { Box, type BoxProps, Ellipse, Path, Polyline } from './tree/shapes.ts'
export { FONT_FAMILY, TextNode, type TextProps } from './tree/text.ts'
export { type Padding, Viewport, type ViewSettings } from './tree/viewport.ts'
