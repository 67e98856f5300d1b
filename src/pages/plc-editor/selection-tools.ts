import type { Tool } from '#pages/editing/chrome/tools.ts'
import { seriesMoveAbility } from '#plc/condition-edits.ts'
import type { PlcEditor } from './use-plc-editor.ts'

/** What can be done with what is selected; nothing while only the sheet itself is. */
export function selectionTools({ program, selected, rungs }: PlcEditor): { title: string; tools: Tool[] } | null {
  const { document } = program
  if (!selected.value) return null
  const { rung, node, action } = selected.value
  const remove: Tool = { id: 'remove', text: '删除', icon: 'remove', run: rungs.remove }
  if (action) return { title: '输出', tools: [remove] }
  if (node) {
    const { canMoveLeft, canMoveRight } = seriesMoveAbility(document, rung.id, node.id)
    return {
      title: '触点',
      tools: [
        { id: 'parallel', text: '并联', icon: 'parallel', run: rungs.parallel },
        { id: 'left', text: '左移', icon: 'back', idle: !canMoveLeft, run: () => rungs.moveElement(-1) },
        { id: 'right', text: '右移', icon: 'forward', idle: !canMoveRight, run: () => rungs.moveElement(1) },
        remove,
      ],
    }
  }
  const position = document.rungs.indexOf(rung)
  const last = document.rungs.length - 1
  return {
    title: `梯级 ${position + 1}`,
    tools: [
      { id: 'up', text: '上移', icon: 'up', idle: position === 0, run: () => rungs.moveRung(-1) },
      { id: 'down', text: '下移', icon: 'down', idle: position === last, run: () => rungs.moveRung(1) },
      { ...remove, idle: last === 0 },
    ],
  }
}
