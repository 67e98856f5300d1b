import type { BoxLayout } from '#plc/drawing/drawn.ts'
import { getInstructionDefinition } from '#plc/instructions/index.ts'
import type { LadderAction } from '#plc/types.ts'
import { square } from './condition.ts'
import type { Drawing, PowerSource, Rect } from './drawing.ts'
import type { LadderMeasures } from './measures.ts'
import { COIL } from './sizes.ts'
import { NOTE, noteRows } from './texts.ts'

/** Beside an output there is some room. */
const LEAST_NOTE = 100

interface DrawnAction {
  drawings: Drawing[]
  /** What a finger selects it by: the box with the texts above it. Its notes stand below. */
  area: Rect
  /** Where the branches that feed its inputs end. */
  pins: Record<string, { x: number; y: number }>
}

/** An action whose left end is at `x`, on a line at `lineY`. All that comes back is in the rung's own measures. */
export function drawAction(
  action: LadderAction,
  layout: BoxLayout,
  measures: LadderMeasures,
  { x, lineY }: { x: number; lineY: number },
  source: PowerSource,
): DrawnAction {
  const definition = getInstructionDefinition(action.type, measures.dialect)!
  const { parts, pulse, pins } = definition.getRenderArtifacts(action, measures.texts, layout)
  const y = lineY - layout.height / 2 + layout.verticalOffset
  const drawings: Drawing[] = [{ x, y, parts, source, ...(pulse && { pulse: { ...pulse, look: 'tint' } }) }]

  const slot = square(x, lineY)
  const texts = parts.flatMap((part) => (part.kind === 'text' ? [y + part.y] : []))
  const top = Math.min(slot.y, y, ...texts)
  const bottom = Math.max(slot.y + slot.height, y + layout.height)
  const area = { x, y: top, width: Math.max(slot.width, layout.width), height: bottom - top }

  const notes = notesOf(action, measures)
  if (notes.length) {
    const below = action.type === 'coil' ? y + COIL.height - 4 : bottom + NOTE.gap
    const rows = noteRows(notes, x + area.width / 2, below, Math.max(area.width, LEAST_NOTE))
    drawings.push({ x: 0, y: 0, parts: rows })
  }
  const moved = Object.entries(pins).map(([pin, at]) => [pin, { x: x + at.x, y: y + at.y }])
  return { drawings, area, pins: Object.fromEntries(moved) }
}

/** FX programs write a coil's name below it too. */
function notesOf(action: LadderAction, { dialect, symbolOf }: LadderMeasures): string[] {
  const name = dialect === 'fx' && action.type === 'coil' ? symbolOf(action.target) : ''
  return [name, action.comment?.trim() ?? ''].filter(Boolean)
}
