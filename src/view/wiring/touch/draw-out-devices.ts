import { SelectionFrame } from '#view/canvas/index.ts'
import { routeWiresOf } from '#view/wiring/scene/beautify.ts'
import type { Hands } from './hands.ts'

/** The chosen device has a frame: what "delete" means is plain to see. Rails and pictures get another size by its handles. */
export function drawOutDevices({ app, panel, scenes, selection }: Hands) {
  const frame = new SelectionFrame(app)
  const follow = () => {
    const { device, mayArrange } = selection
    if (!device) return frame.clear()
    if (!device.resizing || !mayArrange) {
      frame.clear()
      return frame.select(device.node, { resize: 'none' })
    }
    frame.select(device.node, {
      resize: device.resizing,
      setSize: (size) => device.resizeTo(size),
      onChange: () =>
        void scenes.edit('command:update', async () => {
          await panel.moveDevice(device, device)
          await routeWiresOf(panel, device)
        }),
    })
  }
  selection.watch(follow)
  scenes.whileGesture(() => {
    // A finger that draws it out loses it; the device is still the chosen one.
    frame.clear()
    follow()
  })
}
