import { getInstructionDefinition, type InstructionDefinition } from '#plc/instructions/index.ts'
import type { BoxLayout, RenderArtifacts } from '#plc/instructions/picture.ts'
import type { LadderAction } from '#plc/types.ts'
import { noteRows } from './condition.ts'
import { centred, type Drawing, line, type PowerSource, type Rect, wire } from './drawing.ts'
import type { LadderMeasures } from './measures.ts'
import { COIL } from './sizes.ts'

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
  const { parts, pulse, pins } = artifactsOf(definition, action, measures, layout)
  const drawings: Drawing[] = [{ x, y, parts, source, ...(pulse && { pulse: { ...pulse, look: 'solid' } }) }]
  const notes = notesOf(action, measures)
  if (notes.length) {
    const top = action.type === 'coil' ? y + COIL.height - 4 : area.y + area.height + 2
    drawings.push({ x: 0, y: 0, parts: noteRows(notes, area.x + area.width / 2, top) })
  }
  const moved = Object.entries(pins).map(([pin, at]) => [pin, { x: x + at.x, y: y + at.y }])
  return { drawings, pins: Object.fromEntries(moved) }
}

/** FX programs write a coil's name below it too. */
function notesOf(action: LadderAction, { dialect, symbolOf }: LadderMeasures): string[] {
  const name = dialect === 'fx' && action.type === 'coil' ? symbolOf(action.target) : ''
  return [name, action.comment?.trim() ?? ''].filter(Boolean)
}

function artifactsOf(
  definition: InstructionDefinition,
  action: LadderAction,
  { texts }: LadderMeasures,
  { width, height, verticalOffset }: BoxLayout,
): RenderArtifacts {
  const text =
    definition.getInlineRenderText(action, texts) ?? definition.getVisual(action, texts).detailLines[0]!.leftValue
  const y = height / 2 - verticalOffset
  const parts = [
    wire(0, 8, y),
    wire(width - 8, width, y),
    line(8, 8, 8, height - 8, { live: true }),
    line(width - 8, 8, width - 8, height - 8, { live: true }),
    centred(text || action.type, width / 2, y - 9, { live: true }),
  ]
  const names = definition.pins ?? []
  return { parts, pins: Object.fromEntries(names.map((pin, i) => [pin, { x: 8, y: y + 70 * (i + 1) }])) }
}
