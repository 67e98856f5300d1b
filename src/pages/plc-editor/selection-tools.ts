/*
 * Turns the selection into a title and a row of tools, each tied to a command of the editor's
 * parts. The cases go from the narrowest to the widest, and the first that fits wins: an output, a
 * condition, a branch beside an element, then the rung itself. Nothing is changed here; the
 * document is read to tell which tools are idle.
 */
import type { Tool } from '#pages/editing/chrome/tools.ts'
import { seriesMoveAbility } from '#plc/condition-edits.ts'
import { isGroup } from '#plc/logic-tree.ts'
import { isEditable } from './commands/element-editing.ts'
import type { PlcEditor } from './use-plc-editor.ts'

/** What can be done with what is selected; nothing while only the sheet itself is. */
export function selectionTools({
  program,
  selected,
  rungs,
  stage,
  editing,
  choosing,
  texts,
}: PlcEditor): { title: string; tools: Tool[] } | null {
  const { document } = program
  if (!selected.value) return null
  const { rung, node, action } = selected.value
  const { slot } = program.state
  // These methods are handed over without their objects, so they must work without `this` being
  // set by the call.
  const edit: Tool = { id: 'edit', text: '编辑', icon: 'edit', run: editing.open }
  const change: Tool = { id: 'switch', text: '切换', icon: 'switch', run: choosing.switchSelected }
  const comment: Tool = { id: 'comment', text: '注释', icon: 'comment', run: texts.editComment }
  const remove: Tool = { id: 'remove', text: '删除', icon: 'remove', run: rungs.remove }
  if (action) return { title: '输出', tools: [edit, change, comment, remove] }
  if (node) {
    const { canMoveLeft, canMoveRight } = seriesMoveAbility(document, rung.id, node.id)
    // A group as a whole has no kind of its own, and shows no comment.
    const isSingle = !isGroup(node)
    return {
      title: '触点',
      tools: [
        ...(isSingle ? [{ ...edit, idle: !isEditable(selected.value) }, change] : []),
        { id: 'parallel', text: '并联', icon: 'parallel', run: rungs.parallel },
        { id: 'left', text: '左移', icon: 'back', idle: !canMoveLeft, run: () => rungs.moveElement(-1) },
        { id: 'right', text: '右移', icon: 'forward', idle: !canMoveRight, run: () => rungs.moveElement(1) },
        ...(isSingle ? [comment] : []),
        remove,
      ],
    }
  }
  // A front slot without a `nodeId` falls through to the tools of the rung.
  if (slot?.role === 'front' && 'nodeId' in slot)
    return {
      title: '并联支路',
      tools: [
        { id: 'input', text: '插入输入元件', icon: 'add', run: () => stage.open({ name: 'inputs', slot }) },
        { id: 'sibling', text: '新增同级分支', icon: 'parallel', run: rungs.addSibling },
      ],
    }
  // Found by identity, so `rung` must be the object from this very document; a copy would give -1.
  const position = document.rungs.indexOf(rung)
  const last = document.rungs.length - 1
  // With the second of three rungs selected, `position` is 1 and `last` is 2: the title says 2 and
  // nothing is idle. A rung on its own has 0 for both, so all three tools are idle and the last
  // rung can't be removed.
  return {
    title: `梯级 ${position + 1}`,
    tools: [
      { id: 'up', text: '上移', icon: 'up', idle: position === 0, run: () => rungs.moveRung(-1) },
      { id: 'down', text: '下移', icon: 'down', idle: position === last, run: () => rungs.moveRung(1) },
      { ...remove, idle: last === 0 },
    ],
  }
}
