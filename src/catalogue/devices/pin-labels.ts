import { findDevice } from './index.ts'
import type { PinGroup } from './record.ts'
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
const members = (group: PinGroup, pins: PanelPins) => group.pins.flatMap((index) => pins[index - 1]?.id ?? [])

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

/** Pin id to a key that all pins of one interchangeable group of one device share. */
export const buildInterchangeGroupKeys = ({ sprites }: LabelledPanel) => {
  const keys = new Map<string, string>()
  for (const { type, id, pins } of sprites) {
    if (!type || !id) continue
    getInterchangeGroups(type).forEach((group, position) => {
      if (group.pins.length >= 2) for (const pin of members(group, pins)) keys.set(pin, `${id}::${position}`)
    })
  }
  return keys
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

/**
 * Strips and blocks with several bridged groups: any of them serves as well as another. Not so with other devices, whose
 * bridged groups have their own parts to play: those of a power supply are its plus and its minus.
 */
export const collectBridgedGroupSets = ({ sprites }: LabelledPanel): string[][][] => {
  const sets: string[][][] = []
  for (const { type, pins } of sprites) {
    if (!type || !isJunction(type)) continue
    const groups = getBridgedGroups(type)
      .map((group) => members(group, pins))
      .filter(({ length }) => length > 0)
    if (groups.length >= 2) sets.push(groups)
  }
  return sets
}
