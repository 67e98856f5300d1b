import { SelectionFrame } from '#view/canvas/index.ts'
import { routeWiresOf } from '#view/wiring/scene/beautify.ts'
import type { Hands } from './hands.ts'

/** Rails and pictures get a frame when they are chosen, whose handles give them another size. */
export function drawOutDevices({ app, panel, scenes, selection }: Hands) {
  const frame = new SelectionFrame(app)
  const follow = () => {
    const { device } = selection
    const { LockSprite, FreezeSprite } = panel.circuit
    if (!device?.resizing || LockSprite || FreezeSprite) {
      frame.clear()
      return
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
  scenes.whileGesture(() => frame.clear())
}
