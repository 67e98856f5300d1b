/*
 * Checks which restore mode an undo and a redo report for each kind of edit, and that both bring
 * back the exact scene text. Every case in the table starts from a new panel, makes its change
 * inside one `scenes.edit` and names the mode expected. The cases come in near pairs: a change
 * that stays with one device or wire, and the same with something elsewhere, which tips it to
 * 'full'.
 */
import { expect, test } from 'vitest'
import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Panel } from '#view/wiring/panel.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { routeWiresOf } from './beautify.ts'
import { ControlManager } from './control-manager.ts'
import type { RestoreMode } from './restore-mode.ts'

async function wiredPanel() {
  const { panel } = testPanel({ Q1: 'AirSwitchSprite', H1: 'LampSprite', T1: 'TextSprite', R1: 'DinRailSprite' })
    .wire('L', 'Q1.1')
    .wire('Q1.2', 'H1.1')
    .wire('H1.2', 'N')
  const scenes = new ControlManager(panel)
  await scenes.load(scenes.export())
  // Relies on the devices coming in the order in which they were named to `testPanel`.
  const [breaker, lamp, label, rail] = panel.devices() as Iterable<Sprite>
  return { panel, scenes, breaker: breaker!, lamp: lamp!, label: label!, rail: rail! }
}
type Wired = Awaited<ReturnType<typeof wiredPanel>>

async function carry(panel: Panel, device: Sprite) {
  await panel.moveDevice(device, { x: device.x, y: 500 })
  // The wires at the device change their route within the same edit; 'position' allows that as
  // long as they keep both ends.
  await routeWiresOf(panel, device)
}
/**
 * Counts in the order of joining: 0 is L to the breaker, 1 breaker to lamp, 2 lamp to N. Only wire
 * 0 doesn't touch the lamp.
 */
const wireId = (panel: Panel, at: number) => [...panel.lines.lineMap.keys()].at(at)!
const newLamp = async (panel: Panel) => {
  const lamp = createDevice({ type: 'LampSprite', x: 300, y: 700 })!
  await panel.addDevice(lamp)
  return lamp
}
const join = (panel: Panel, from: string, { pins }: Sprite) =>
  panel.lines.route(panel.lines.connect(panel.pins.get(from)!, pins[0]!))

const edits: [name: string, edit: (on: Wired) => unknown, mode: RestoreMode][] = [
  ['a device moves with its wires', ({ panel, lamp }) => carry(panel, lamp), 'position'],
  [
    'a device moves and a wire elsewhere goes',
    ({ panel, lamp }) => {
      // Wire 0 has no end at the lamp, so the lamp's move doesn't account for its loss.
      panel.lines.removeLine(wireId(panel, 0))
      return carry(panel, lamp)
    },
    'full',
  ],
  [
    'a device moves and a wire elsewhere runs differently',
    ({ panel, lamp }) => {
      const wire = panel.lines.getShape(wireId(panel, 0))!
      wire.manualPoints = [{ x: 15, y: 600 }]
      return carry(panel, lamp).then(() => panel.lines.route(wire))
    },
    'full',
  ],
  [
    'a label moves and says something else',
    ({ panel, label }) => {
      // The text is part of a device's body, and a changed body means 'full' before its place is
      // even compared.
      label.takeData({ docText: '电源' })
      return panel.moveDevice(label, { x: 0, y: 500 })
    },
    'full',
  ],
  ['a device comes with a wire', async ({ panel }) => join(panel, 'N', await newLamp(panel)), 'sprite-structure'],
  ['a device goes with its wires', ({ panel, lamp }) => panel.removeDevice(lamp), 'sprite-structure'],
  [
    'a device comes and a wire elsewhere too',
    async ({ panel, lamp }) => {
      await newLamp(panel)
      // This wire ends at the old lamp, not at the one that came, so the two don't count as one
      // device with its wires.
      await join(panel, 'E', lamp)
    },
    'full',
  ],
  ['a wire goes', ({ panel }) => panel.lines.removeLine(wireId(panel, 1)), 'lines'],
  [
    'a wire gives way to another',
    ({ panel, lamp }) => {
      // One wire gone and one come are two differing nodes, and 'lines' stands for exactly one.
      panel.lines.removeLine(wireId(panel, 0))
      return join(panel, 'E', lamp)
    },
    'full',
  ],
  ['a rail is drawn out', ({ rail }) => rail.resizeTo({ width: 800, height: 0 }), 'full'],
]

test.for(edits)('%s: undo and redo say what they had to touch', async ([, edit, mode]) => {
  const wired = await wiredPanel()
  const { scenes } = wired
  const before = scenes.export()
  await scenes.edit('test', () => edit(wired))
  const after = scenes.export()
  const { history } = scenes
  // The elements are evaluated from left to right, so the text and the mode are read after the
  // undo is done. The mode is the same both ways because it depends on what differs, not on the
  // direction.
  expect([await scenes.undo(), scenes.export(), history.lastRestoreResult?.mode]).toEqual([true, before, mode])
  expect([await scenes.redo(), scenes.export(), history.lastRestoreResult?.mode]).toEqual([true, after, mode])
})
