// What an action looks like in the ladder: its own drawing, its line of text between brackets, or a box.
import { type DisplayFormat, plainFormat } from '#plc/display.ts'
import type { BoxLayout, RenderArtifacts } from '#plc/drawing/drawn.ts'
import type { InstructionDefinition } from '#plc/instructions/definition.ts'
import type { LadderAction } from '#plc/types.ts'
import { BRACKET } from './coils.ts'
import { frameFor } from './frames.ts'
import { type Drawer, type Texts, textsOf } from './parts.ts'

function prepare(definition: InstructionDefinition, action: LadderAction, format: DisplayFormat): [Drawer, Texts] {
  const { dialect } = format
  // Names come in where there is room for them.
  const plain = plainFormat(dialect)
  const visual = definition.getVisual(action, plain)
  const inline = definition.getInlineRenderText(action, plain)
  return [definition.drawing?.[dialect] ?? (inline ? BRACKET : frameFor(visual)), textsOf(format, visual, inline)]
}

export function boxLayoutOf(definition: InstructionDefinition, action: LadderAction, format: DisplayFormat): BoxLayout {
  const [drawer, texts] = prepare(definition, action, format)
  return drawer.layout(action, texts)
}

export function artifactsOf(
  definition: InstructionDefinition,
  action: LadderAction,
  format: DisplayFormat,
  box: BoxLayout,
): RenderArtifacts {
  const [drawer, texts] = prepare(definition, action, format)
  return drawer.draw(action, texts, box)
}
