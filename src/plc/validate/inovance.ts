// What Inovance-H programs must hold besides the common rules: only areas and instructions that the device has.
import type { EngineAction, EngineLogicNode } from '#plc/types.ts'
import { MESSAGES } from './messages.ts'

/**
 * Walks the tree alongside the common checks and reports only areas; an absent node or an unknown
 * type passes silently here.
 */
export function validateInovanceCondition(
  node: EngineLogicNode | undefined,
  areas: readonly string[],
  errors: string[],
  path: string,
) {
  // `String` turns a missing area into "undefined", which is in no list and is therefore reported.
  const check = (area: unknown, at: string) => {
    if (!areas.includes(String(area))) errors.push(MESSAGES.notInovanceArea.text({ path: at, area: String(area) }))
  }
  if (node?.type === 'contact') check(node.ref?.area, `${path}.ref`)
  if (node?.type === 'compare') {
    for (const side of ['left', 'right'] as const) {
      const operand = node[side]
      // Only device operands name an area.
      if (operand?.kind === 'device') check(operand.ref?.area, `${path}.${side}.ref`)
    }
  }
  if ((node?.type === 'series' || node?.type === 'parallel') && Array.isArray(node.children)) {
    for (const child of node.children) validateInovanceCondition(child, areas, errors, `${path}.children`)
  }
}

export function validateInovanceAction(
  action: EngineAction,
  areas: readonly string[],
  supportedTypes: ReadonlySet<string>,
  errors: string[],
  path: string,
) {
  // Finds device addresses at any depth, whatever the field is called, so it needs no list of
  // fields for each action type.
  const walk = (value: unknown, at: string) => {
    if (typeof value !== 'object' || value === null) return
    const { area, index } = value as { area?: unknown; index?: unknown }
    if (typeof area === 'string' && typeof index === 'number') {
      if (!areas.includes(area)) errors.push(MESSAGES.notInovanceArea.text({ path: at, area }))
      // An address is a leaf: nothing inside it is searched.
      return
    }
    for (const [key, member] of Object.entries(value)) walk(member, `${at}.${key}`)
  }
  // An unsupported action gets this one error; its addresses aren't looked at.
  if (supportedTypes.has(action.type)) walk(action, path)
  else errors.push(MESSAGES.notInovanceAction.text({ path, type: action.type }))
}
