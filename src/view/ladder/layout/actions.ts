import { getInstructionDefinition } from '#plc/instructions/index.ts'
import type { BoxLayout } from '#plc/instructions/picture.ts'
import type { LadderAction } from '#plc/types.ts'
import type { Drawing, PowerSource, Rect } from './drawing.ts'
import type { LadderMeasures } from './measures.ts'
import { COIL } from './sizes.ts'
import { noteRows } from './texts.ts'

/** Beside an output there is some room. */
const LEAST_NOTE = 100

interface DrawnAction {
  drawings: Drawing[]
  /** Where the branches that feed its inputs end, in the rung's own measures. */
  pins: Record<string, { x: number; y: number }>
}

/** An action with its top left at a place. `area` is what a finger selects it by: its notes stand below. */
export function drawAction(
  action: LadderAction,
  layout: BoxLayout,
  measures: LadderMeasures,
  { x, y }: { x: number; y: number },
  area: Rect,
  source: PowerSource,
): DrawnAction {
  const definition = getInstructionDefinition(action.type, measures.dialect)!
  const { parts, pulse, pins } = definition.getRenderArtifacts(action, measures.texts, layout)
  const drawings: Drawing[] = [{ x, y, parts, source, ...(pulse && { pulse: { ...pulse, look: 'tint' } }) }]
  const notes = notesOf(action, measures)
  if (notes.length) {
    const top = action.type === 'coil' ? y + COIL.height - 4 : area.y + area.height + 2
    drawings.push({
      x: 0,
      y: 0,
      parts: noteRows(notes, area.x + area.width / 2, top, Math.max(area.width, LEAST_NOTE)),
    })
  }
  const moved = Object.entries(pins).map(([pin, at]) => [pin, { x: x + at.x, y: y + at.y }])
  return { drawings, pins: Object.fromEntries(moved) }
}

/** FX programs write a coil's name below it too. */
function notesOf(action: LadderAction, { dialect, symbolOf }: LadderMeasures): string[] {
  const name = dialect === 'fx' && action.type === 'coil' ? symbolOf(action.target) : ''
  return [name, action.comment?.trim() ?? ''].filter(Boolean)
}
