import { DEVICES } from '#catalogue/devices/index.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import type { Size } from '#view/canvas/index.ts'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { joinPins } from '#view/wiring/touch/join-pins.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'
import { inThreadRouter } from './in-thread-router.ts'

/**
 * A circuit as an exercise book describes it: "QF.2" is the terminal marked 2 of the device called QF, "QF.#4" its fourth
 * one, whatever its marking.
 */
export interface Circuit {
  supplies: readonly string[]
  /** In the order in which they are taken from the palette. */
  devices: Readonly<Record<string, string>>
  /** In the order in which they are joined. */
  wires: readonly string[]
}

/** The panel's size on a screen, and what the open palette leaves of it. */
type Screen = Record<'size' | 'room', Size>

export const SCREENS = {
  phone: { size: { width: 390, height: 743 }, room: { width: 390, height: 327 } },
  tablet: { size: { width: 820, height: 1079 }, room: { width: 820, height: 599 } },
} satisfies Record<string, Screen>

/** "together": all devices first, then the wires. "inTurn": each wire as soon as both of its devices are there. */
export const HABITS = ['together', 'inTurn'] as const

/** Builds a circuit as a trainee does: devices from the palette, wires by taps on their ends. */
export async function buildPanel(
  { supplies, devices, wires }: Circuit,
  { size, room }: Screen,
  habit: (typeof HABITS)[number] = 'together',
) {
  const page = new TestPage('desktop', inThreadRouter)
  page.room = size
  await page.wait()
  await page.send('scene.load', { sceneJson: blankScene(supplies), fitView: true }).wait()
  const { panel, scenes } = page.view.controller!
  const ids = new Map<string, string>()
  const pin = (terminal: string): Pin | undefined => {
    const [device = '', mark = ''] = terminal.split('.')
    if (!mark) return panel.pins.get(device)
    const placed = panel.device(ids.get(device) ?? '')
    const marked = placed?.record.pins.findIndex((pin) => pin.mark === mark || pin.label === mark) ?? -1
    return placed?.pins[mark.startsWith('#') ? Number(mark.slice(1)) - 1 : marked]
  }
  const waiting = new Set(wires)
  const join = async () => {
    for (const wire of waiting) {
      const [from, to] = wire.split(' ').map(pin)
      if (!from || !to) continue
      waiting.delete(wire)
      await scenes.edit('command:update', () => joinPins(panel, from, to))
    }
  }
  for (const [device, symbolType] of Object.entries(devices)) {
    // Buttons and knobs are placed upright, where their words stand too.
    const isTurned = (DEVICES as Readonly<Record<string, DeviceRecord>>)[symbolType]?.caption?.minus90
    const rotation = isTurned ? { rotation: -90 } : {}
    await page.send('editor.symbol.add', { symbolType, popupSide: 'bottom', room, ...rotation }).wait()
    await scenes.snapshot()
    if (!page.heard('editor.symbol.added')[0]?.ok) throw new Error(`The palette has no ${symbolType}`)
    const { id } = [...panel.devices()].at(-1)!
    ids.set(device, id)
    if (habit === 'inTurn') await join()
  }
  await join()
  if (waiting.size > 0) throw new Error(`No such terminals: ${[...waiting].join(', ')}`)
  return { page, panel, scenes, name: (id: string) => [...ids].find(([, device]) => device === id)?.[0] ?? id }
}

function blankScene(supplies: readonly string[]): string {
  const children = supplies.map((marker, at) => ({
    id: marker,
    x: 23 + 60 * at,
    y: 33,
    data: { isOrigin: true, meta: { type: 'Pin' }, pinType: SOURCES.find((source) => source.marker === marker)!.code },
  }))
  return JSON.stringify({ name: 'frame', children })
}
