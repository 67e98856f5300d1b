/**
 * Builds a small wiring scene as a plain object: two supply pins, two devices with their
 * terminals, and three wires that name terminals by id. Only supplies have isOrigin true and a
 * pinType; device terminals carry no position.
 */
const source = (id: string, x: number, y: number, pinType: number) => ({
  id,
  x,
  y,
  data: { isOrigin: true, meta: { type: 'Pin' }, pinType },
})
const pins = (...ids: string[]) => ids.map((id) => ({ id, data: { isOrigin: false, meta: { type: 'Pin' } } }))
/**
 * Cells are grid steps, not px: srcPinL at 53, 33 is cell 6, 4, since 6 × 10 − 7 = 53 and 4 × 10 −
 * 7 = 33.
 */
const wire = (id: string, start: string, end: string, ...cells: [x: number, y: number][]) => ({
  id,
  data: { type: 'Pencil', meta: { type: 'Line' }, start, end, gridPoints: cells.map(([x, y]) => ({ x, y })) },
})

/** A breaker and a lamp between L and N: the circuit that a first tap brings to life. */
export const FIRST_LIGHT = {
  name: 'frame',
  children: [
    source('srcPinL', 53, 33, 1),
    source('srcPinN', 273, 33, 0),
    {
      id: 'breaker',
      x: 50,
      y: 110,
      rotation: 0,
      data: { meta: { type: 'AirSwitchSprite' } },
      children: pins('qf1pin1', 'qf1pin2'),
    },
    {
      id: 'theLamp',
      x: 180,
      y: 260,
      rotation: 0,
      data: { meta: { type: 'LampSprite' } },
      children: pins('hl1pin1', 'hl1pin2'),
    },
    wire('wireLQF', 'srcPinL', 'qf1pin1', [6, 4], [6, 12]),
    wire('wireQFH', 'qf1pin2', 'hl1pin1', [6, 20], [6, 35], [18, 35]),
    wire('wireHLN', 'srcPinN', 'hl1pin2', [28, 4], [28, 33], [23, 33]),
  ],
}
