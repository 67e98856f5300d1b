import type { SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { livePosition } from '#view/schematic/model/switch-config.ts'

const LIVE = new Set<string>(Object.keys(livePosition({})))

/** Whether both draw the same symbol, however its switch stands. */
export const isSameSymbol = (a: SymbolJson, b: SymbolJson) => isSame(a, b, LIVE)

/** Whether two records hold the same; fields without a value don't count. */
export function isSame(a: unknown, b: unknown, except?: ReadonlySet<string>): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false
  const [one, other] = [a as Record<string, unknown>, b as Record<string, unknown>]
  for (const key of Object.keys(one)) if (!except?.has(key) && !isSame(one[key], other[key])) return false
  for (const key of Object.keys(other)) if (!(key in one) && !except?.has(key) && other[key] !== undefined) return false
  return true
}

const DEVICE_STATE = new Set(['state'])

/** Whether both are the same drawing: an edit that leaves it as it was is no step. */
export const isSameDrawing = (a: SceneJson, b: SceneJson) =>
  isSameList(a.symbols, b.symbols, LIVE) &&
  isSameList(a.lines, b.lines) &&
  isSameList(a.devices, b.devices, DEVICE_STATE)

const isSameList = (a: readonly unknown[], b: readonly unknown[], except?: ReadonlySet<string>) =>
  a.length === b.length && a.every((record, i) => isSame(record, b[i], except))
