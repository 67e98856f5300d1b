import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { ink, link, type Mark, type Stroke, type SymbolDrawing } from './strokes.ts'

export type ContactKind = 'no' | 'nc'

/** The heights at which a contact's line ends, its blade is hinged and the line goes on to the lower terminal's end. */
export interface Heights {
  fixed: number
  hinge: number
  bottom: number
}

const USUAL: Heights = { fixed: 16, hinge: 42, bottom: 56 }

/** Where a blade ends: right of its pole and below the fixed contact. Normally open ones open to the left. */
const TIPS = {
  no: { open: [-14, -1], closed: [-2.2, -5] },
  nc: { open: [19.5, 1], closed: [10.4, -5] },
} as const

const tipOf = (kind: ContactKind, closed: boolean) => TIPS[kind][closed ? 'closed' : 'open']

/** How far right of its pole the blade is at some height. */
function bladeAt(y: number, kind: ContactKind, closed: boolean, { fixed, hinge } = USUAL) {
  const [dx, dy] = tipOf(kind, closed)
  return Math.round(((dx * (hinge - y)) / (hinge - fixed - dy)) * 100) / 100
}

function contact(x: number, kind: ContactKind, closed: boolean, heights = USUAL): Stroke {
  const [dx, dy] = tipOf(kind, closed)
  const { fixed, hinge, bottom } = heights
  return ink(`M${x} 0V${fixed}${kind === 'nc' ? 'h10' : ''}M${x} ${bottom}V${hinge}L${x + dx} ${fixed + dy}`)
}

/** Poles that one hand moves together, up to `reach` if that lies further right. Closed ones stand straight. */
export function poles(xs: readonly number[], closed: boolean, heights = USUAL, reach = 0): Mark[] {
  const { fixed, hinge, bottom } = heights
  const middle = (fixed + hinge) / 2
  const dx = closed ? 0 : bladeAt(middle, 'no', false, heights)
  const blades = xs.map((x) => (closed ? ink(`M${x} 0V${bottom}`) : contact(x, 'no', false, heights)))
  const end = Math.max(xs.at(-1)! + dx, reach)
  return end > xs[0]! + dx ? [...blades, link(`M${xs[0]! + dx} ${middle}H${end}`)] : blades
}

const MIDDLE = (USUAL.fixed + USUAL.hinge) / 2

/** How far right of its pole a link holds the blade. */
const heldAt = (kind: ContactKind, closed: boolean) => bladeAt(MIDDLE, kind, closed)

type Operator = 'push' | 'hand' | 'turn' | 'mushroom' | 'float'

/** What a finger, a hand or the water moves; the link begins at x. */
const OPERATORS: Record<Operator, (x: number) => Mark> = {
  push: (x) => ink(`M${x + 4} 22H${x}V36H${x + 4}`),
  hand: (x) => ink(`M${x} 21V37`),
  turn: (x) => ink(`M${x - 4} 22H${x}V36H${x + 4}`),
  mushroom: (x) => ink(`M${x} 21a6.5 8 0 0 0 0 16Z`),
  float: (x) => ink(`M${x} ${MIDDLE}a4 4 0 1 0 -8 0a4 4 0 1 0 8 0`),
}

interface Contact {
  x: number
  kind: ContactKind
  closed: boolean
}

/** Contacts side by side, all moved by an operator at their left. `latches`: it stays where it was put. */
export function operated(contacts: readonly Contact[], operator: Operator, { rests = 6, latches = false } = {}) {
  const [first, last] = [contacts[0]!, contacts.at(-1)!]
  const isWorked = first.closed === (first.kind === 'no')
  const from = rests + (isWorked ? 5 : 0)
  const end = last.x + heldAt(last.kind, last.closed)
  const marks: Mark[] = [...contacts.map(({ x, kind, closed }) => contact(x, kind, closed)), OPERATORS[operator](from)]
  if (!latches) return [...marks, link(`M${from} ${MIDDLE}H${end}`)]
  const notch = from + (first.x + heldAt(first.kind, first.closed) - from) / 2 - 3
  return [
    ...marks,
    link(`M${from} ${MIDDLE}H${notch}M${notch + 6} ${MIDDLE}H${end}`),
    ink(`M${notch} ${MIDDLE}l3 5l3 -5`),
  ]
}

/** The arm is held back on its way from the arc towards the arc's centre. */
function delayed(contact_: Contact, on: 'pull-in' | 'drop-out'): Mark[] {
  const { x, kind, closed } = contact_
  const end = (y: number) => x + bladeAt(y, kind, closed)
  const isWorked = closed === (kind === 'no')
  const arc = isWorked ? 13 : 7
  const [top, bottom] = [MIDDLE - 2.5, MIDDLE + 2.5]
  return [
    contact(x, kind, closed),
    ink(`M${arc} ${top}H${end(top)}M${arc} ${bottom}H${end(bottom)}`),
    on === 'pull-in'
      ? ink(`M${arc + 6.1} ${MIDDLE - 10}a11 11 0 0 0 0 20`)
      : ink(`M${arc - 6.1} ${MIDDLE - 10}a11 11 0 0 1 0 20`),
  ]
}

/** A cam that a passing part pushes against sits on the blade. */
function limited({ x, kind, closed }: Contact): Mark[] {
  const side = kind === 'no' ? -1 : 1
  const [low, high] = [35, 24]
  const at = (y: number) => x + bladeAt(y, kind, closed)
  return [contact(x, kind, closed), ink(`M${at(low)} ${low}L${at(high) + 7 * side} ${high + 2}L${at(high)} ${high}`)]
}

/** Heat bends a strip that pushes the blade. */
function heated({ x, kind, closed }: Contact): Mark[] {
  const from = closed === (kind === 'no') ? 6 : 2
  return [
    contact(x, kind, closed),
    ink(`M${from} ${MIDDLE}h4v-7h7v7h4`),
    link(`M${from + 15} ${MIDDLE}H${x + heldAt(kind, closed)}`),
  ]
}

type Draw = (frame: number, record: SymbolRecord) => SymbolDrawing

/** A kind with one contact, whose first picture shows it at rest. */
const single =
  (kind: ContactKind, draw: (contact: Contact) => SymbolDrawing): Draw =>
  (frame, { pins }) =>
    draw({ x: pins[0]!.x, kind, closed: (kind === 'nc') === (frame === 0) })

const button = (kind: ContactKind, operator: Operator, options?: { rests?: number; latches?: boolean }) =>
  single(kind, (contact) => operated([contact], operator, options))

/** One button with two contacts, as its record tells. */
const pairButton =
  (latches = false): Draw =>
  (frame, { pins, contacts = [] }) =>
    operated(
      contacts.map(({ from, when }) => {
        const kind = when === 'device.noClosed' ? 'no' : 'nc'
        return { x: pins[from]!.x, kind, closed: (kind === 'nc') === (frame === 0) }
      }),
      'push',
      { latches },
    )

const plain = ({ x, kind, closed }: Contact) => [contact(x, kind, closed)]
const latches = true

export const CONTACT_DRAWINGS = {
  button_no: button('no', 'push'),
  button_nc: button('nc', 'push'),
  switch: button('no', 'push', { latches }),
  switch_self_lock_no: button('no', 'push', { latches }),
  switch_self_lock_nc: button('nc', 'push', { latches }),
  manual_button_no: button('no', 'hand'),
  manual_button_nc: button('nc', 'hand'),
  manual_switch_self_lock_no: button('no', 'hand', { latches }),
  manual_switch_self_lock_nc: button('nc', 'hand', { latches }),
  rotary_switch_no: button('no', 'turn'),
  rotary_switch_nc: button('nc', 'turn'),
  stop_switch_no: button('no', 'mushroom', { latches, rests: 8 }),
  stop_switch_nc: button('nc', 'mushroom', { latches, rests: 8 }),
  float_switch_no: button('no', 'float', { rests: 10 }),
  float_switch_nc: button('nc', 'float', { rests: 10 }),
  limit_switch_no: single('no', limited),
  limit_switch_nc: single('nc', limited),
  reset_button: pairButton(),
  double_no_button: pairButton(),
  double_nc_button: pairButton(),
  latching_button: pairButton(latches),

  contact_no: single('no', plain),
  contact_nc: single('nc', plain),
  on_delay_contact_no: single('no', (contact) => delayed(contact, 'pull-in')),
  on_delay_contact_nc: single('nc', (contact) => delayed(contact, 'pull-in')),
  off_delay_contact_no: single('no', (contact) => delayed(contact, 'drop-out')),
  off_delay_contact_nc: single('nc', (contact) => delayed(contact, 'drop-out')),
  thermal_relay_contact_no: single('no', heated),
  thermal_relay_contact_nc: single('nc', heated),
} satisfies Record<string, Draw>
