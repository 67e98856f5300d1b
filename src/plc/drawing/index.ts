// What an action looks like in the ladder: its own drawing, its line of text between brackets, or a box.
import type { DisplayFormat } from '#plc/display.ts'
import type { BoxLayout, RenderArtifacts } from '#plc/drawing/drawn.ts'
import type { InstructionDefinition } from '#plc/instructions/definition.ts'
import type { LadderAction } from '#plc/types.ts'
import { BRACKET } from './coils.ts'
import { frameFor } from './frames.ts'
import { type Drawer, type Texts, textsOf } from './parts.ts'

/**
 * The dialect's own drawing comes first, then a line of text, then a frame. An instruction can
 * thus have its own drawing in one dialect and a box in another.
 */
function prepare(definition: InstructionDefinition, action: LadderAction, format: DisplayFormat): [Drawer, Texts] {
  const texts = textsOf(definition, action, format)
  const own = definition.drawing?.[format.dialect]
  return [own ?? (texts.inline ? BRACKET : frameFor(texts.visual)), texts]
}

export function boxLayoutOf(definition: InstructionDefinition, action: LadderAction, format: DisplayFormat): BoxLayout {
  const [drawer, texts] = prepare(definition, action, format)
  return drawer.layout(action, texts)
}

/**
 * Chooses the drawer anew, so pass the same action and format as for the layout. `box` may differ
 * from that layout, for example by the lanes that the branches fill.
 */
export function artifactsOf(
  definition: InstructionDefinition,
  action: LadderAction,
  format: DisplayFormat,
  box: BoxLayout,
): RenderArtifacts {
  const [drawer, texts] = prepare(definition, action, format)
  return drawer.draw(action, texts, box)
}
