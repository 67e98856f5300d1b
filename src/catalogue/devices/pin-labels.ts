import { findDevice } from './index.ts'
import type { DeviceRecord, PinGroup, PinPair } from './record.ts'
import type { PinWire } from './wire-sets.ts'

/** How the wiring checker names terminals, and which ones it treats alike. */

export interface PinMeta {
  readonly spriteType: string
  readonly pinIndex: number
  readonly label: string
}

/** What is read of the panel: its devices in order, each with its type and its pins in file order. */
export interface LabelledPanel {
  readonly sprites: Iterable<{
    readonly id?: string
    readonly type?: string
    readonly pins: readonly { readonly id?: string }[]
  }>
}

/** No advice against many wires on one of its pins. */
export const isJunction = (type = '') => findDevice(type)?.isJunction === true

/** What the checker calls a type's pin (counted from 1): by its name, or by what is printed beside it. */
export const getPinLabel = (type: string, index: number) => {
  const { label, mark } = findDevice(type)?.pins[index - 1] ?? {}
  return label ?? (mark || `pin${index}`)
}

export const hasOverlappingGroups = (groups: readonly PinGroup[]) => {
  const all = groups.flatMap(({ pins }) => pins)
  return new Set(all).size < all.length
}

export const getInterchangeGroups = (type: string): readonly PinGroup[] => {
  const groups = findDevice(type)?.groups?.filter(({ bridged }) => !bridged) ?? []
  if (!hasOverlappingGroups(groups)) return groups
  console.warn(`[verify-pin-meta] ${type} 含重叠的可互换组（同一 pin 出现在多个组），v1 暂不支持，已降级为严格端子比对`)
  return []
}

const getBridgedGroups = (type: string): readonly PinGroup[] =>
  findDevice(type)?.groups?.filter(({ bridged }) => bridged) ?? []

type PanelPins = readonly { readonly id?: string }[]

/** Ids of the pins of a group that the device has. */
const members = (group: Pick<PinGroup, 'pins'>, pins: PanelPins) =>
  group.pins.flatMap((index) => pins[index - 1]?.id ?? [])

export const buildPinMetaMap = ({ sprites }: LabelledPanel) => {
  const metas = new Map<string, PinMeta>()
  for (const { type, pins } of sprites) {
    if (!type) continue
    pins.forEach(({ id }, at) => {
      if (id) metas.set(id, { spriteType: type, pinIndex: at + 1, label: getPinLabel(type, at + 1) })
    })
  }
  return metas
}

/** Virtual wires between neighbouring pins of each bridged group. */
export const collectBridgedPinEdges = ({ sprites }: LabelledPanel): PinWire[] => {
  const edges: PinWire[] = []
  for (const { type, pins } of sprites) {
    if (!type) continue
    for (const group of getBridgedGroups(type))
      for (let i = 1; i < group.pins.length; i++) {
        const start = pins[group.pins[i - 1]! - 1]?.id
        const end = pins[group.pins[i]! - 1]?.id
        if (start && end) edges.push({ start, end })
      }
  }
  return edges
}

/** A contact, a coil or a place on a strip. */
export interface DevicePart {
  /** The pins of each terminal: a single one, or all of a bridged group. */
  readonly terminals: readonly (readonly string[])[]
  /** Its terminals are COM, NO and NC; else any of them may stand for another. */
  readonly changeover?: true
  /** It isn't turned round: a main pole is fed from above. */
  readonly isDirected?: true
}

/** For each device the sets of its parts that do the same work. */
export const collectEqualParts = ({ sprites }: LabelledPanel): DevicePart[][] =>
  [...sprites].flatMap(({ type, pins }) => {
    if (!type) return []
    const bridged = getBridgedGroups(type)
    const terminal = (pin: number) =>
      members(bridged.find((group) => group.pins.includes(pin)) ?? { pins: [pin] }, pins)
    const sets = new Map<string, DevicePart[]>()
    const add = (
      { label, changeover, isDirected }: Pick<PinGroup, 'label' | 'changeover'> & Pick<DevicePart, 'isDirected'>,
      terminals: string[][],
    ) => {
      if (terminals.some(({ length }) => length === 0)) return
      const part = { terminals, changeover, isDirected }
      const set = sets.get(label)
      if (set) set.push(part)
      else sets.set(label, [part])
    }
    for (const group of getInterchangeGroups(type)) add(group, group.pins.map(terminal))
    for (const group of bridged) add(group, [members(group, pins)])
    for (const pole of findDevice(type)?.poles ?? []) add({ label: 'pole', isDirected: true }, pole.map(terminal))
    return [...sets.values()].filter(([part, other]) => other || part!.terminals.length > 1)
  })

/** Two terminals that a device joins and parts. */
export interface Contact {
  readonly ends: readonly [string, string]
}

/** What a contact's group is called; coils, lights and meters have other names. */
const CONTACT = /^(NO|NC|up|off|down)\b|触点$/

/** The contacts of a device by the numbers of their pins. A changeover is two of them. */
export const listContacts = ({ groups = [] }: DeviceRecord): PinPair[] =>
  groups
    .filter(({ label, bridged }) => !bridged && CONTACT.test(label))
    .flatMap(({ pins: [first, ...others] }) => others.map((other): PinPair => [first!, other]))

/** All contacts on the panel. */
export const collectContacts = ({ sprites }: LabelledPanel): Contact[] =>
  [...sprites].flatMap(({ type = '', pins }) => {
    const record = findDevice(type)
    return record
      ? listContacts(record).flatMap((pair): Contact[] => {
          const [one, other] = members({ pins: pair }, pins)
          return one && other ? [{ ends: [one, other] }] : []
        })
      : []
  })

/**
 * The pins of each changeover that is joined to one way or another: those of a two-way switch, and of either half of an
 * intermediate one.
 */
export const collectChangeovers = ({ sprites }: LabelledPanel): string[][] =>
  [...sprites].flatMap(({ type = '', pins }) => {
    const ways = new Map<number, number[]>()
    for (const [at, { joins, when, oneWay }] of (findDevice(type)?.pins ?? []).entries())
      if (typeof joins === 'number' && when && !oneWay) ways.set(joins, [...(ways.get(joins) ?? []), at + 1])
    return [...ways].flatMap(([common, others]) =>
      others.length > 1 ? [members({ pins: [common, ...others] }, pins)] : [],
    )
  })
