import { showActions, showModal, toast } from '#kit/dialogs.ts'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import { type Selected, selectedElement } from '#pages/plc-editor/program/selected.ts'
import { removeRungAction } from '#plc/action-edits.ts'
import { setContactAddress } from '#plc/condition-edits.ts'
import { topLevelNodes } from '#plc/logic-tree.ts'
import { collectRungRefs } from '#plc/references.ts'
import { planLogicNodeRemoval, removeLogicNode } from '#plc/removal.ts'
import { addRung, moveRung, removeRung } from '#plc/rung-edits.ts'
import { type Added, findRung } from '#plc/rungs.ts'
import {
  addOutputBranch,
  addParallelBranchAtNode,
  addParallelOverRange,
  addParallelSibling,
  moveLogicNode,
} from '#plc/topology.ts'
import type { PlcProgramDocument } from '#plc/types.ts'

/** What rungs are made of: adds, moves and removes whole rungs, elements and branches. */
export class RungsAndBranches {
  private readonly program: OpenProgram
  /** Where a branch over several elements begins, until its other end is chosen. */
  private rangeStart: { rungId: string; nodeId: string } | null = null

  constructor(program: OpenProgram) {
    this.program = program
  }

  private get selected(): Selected | null {
    return selectedElement(this.program.document, this.program.state.selected)
  }

  addRung = () => {
    const { document, id } = addRung(this.program.document)
    if (id) this.program.edit(document, { select: { kind: 'rung', rungId: id } })
  }

  moveRung(step: -1 | 1) {
    const { selected, program } = this
    // Selected once more, it comes into sight where it is now.
    if (selected) program.edit(moveRung(program.document, selected.rung.id, step), { select: program.state.selected })
    else toast('请先选中一个梯级')
  }

  moveElement(step: -1 | 1) {
    const { selected } = this
    if (!selected?.node) return toast('请先选中触点或逻辑块')
    const { document } = this.program
    const moved = moveLogicNode(document, selected.rung.id, selected.node.id, step)
    if (moved !== document) this.program.edit(moved)
    else toast(step < 0 ? '已在最左侧，无法继续左移' : '已在最右侧，无法继续右移')
  }

  /** A way beside the selected element, or beside a stretch of the rung. */
  parallel = async () => {
    const { selected, program } = this
    const { slot } = program.state
    if (!selected || selected.action) return toast('请先选中一个梯级、触点或逻辑块')
    if (slot?.role === 'front' && 'nodeId' in slot) return this.addSibling()
    const { rung, node } = selected
    const elements = topLevelNodes(rung.condition).map(({ id }) => id)
    const position = node ? elements.indexOf(node.id) : -1
    const start = this.rangeStart?.rungId === rung.id ? this.rangeStart.nodeId : undefined
    if (!node || position < 0) {
      this.rangeStart = null
      return this.addBeside(rung.id, node?.id)
    }
    if (start && start !== node.id && elements.includes(start)) {
      this.rangeStart = null
      const chosen = await showActions(['并联起点到当前符号', '取消区段并联'], { title: '区段并联' })
      if (chosen === 0) this.addOver(rung.id, start, node.id)
      return
    }
    const ways = ['并联当前符号', ...(position > 0 ? ['从最左并联到当前符号'] : []), '设为区段起点']
    const chosen = await showActions(ways, { title: '选择并联方式' })
    if (chosen === null) return
    if (chosen === 0) this.addBeside(rung.id, node.id)
    else if (chosen < ways.length - 1) this.addOver(rung.id, elements[0]!, node.id)
    else {
      this.rangeStart = { rungId: rung.id, nodeId: node.id }
      toast('已记录并联起点，请再选终点后点并联', { duration: 2500 })
    }
  }

  /** One more way in the parallel group whose free place was tapped. */
  addSibling = () => {
    const { slot } = this.program.state
    if (slot?.role !== 'front' || !('nodeId' in slot)) return toast('请先选中并联支路插槽')
    const added = addParallelSibling(this.program.document, slot.rungId, slot.nodeId)
    if (this.showContact(slot.rungId, added)) toast('已新增同级并联分支')
    else toast('当前位置不支持新增同级并联分支')
  }

  /** A new output that leaves the rung behind an element. */
  addOutput(rungId: string, nodeId: string) {
    this.program.edit(addOutputBranch(this.program.document, rungId, nodeId).document)
  }

  remove = () => {
    const { selected, program } = this
    const { document } = program
    if (!selected) return toast('请先选中梯级、触点或动作')
    const { rung, node, action } = selected
    if (action) return this.drop(removeRungAction(document, rung.id, action.id))
    if (!node) {
      if (document.rungs.length < 2) return toast('至少保留一个梯级')
      this.drop(removeRung(document, rung.id))
      return toast(`已删除梯级 ${document.rungs.indexOf(rung) + 1}`)
    }
    if (planLogicNodeRemoval(document, rung.id, node.id).kind !== 'blocked')
      return this.drop(removeLogicNode(document, rung.id, node.id))
    void showModal({
      title: '无法删除',
      content: '该元件还连接着其他线路，当前无法安全调整连接。请先删除或调整相连线路。',
      cancelText: null,
    })
  }

  private drop(document: PlcProgramDocument) {
    const { program } = this
    this.rangeStart = null
    // What goes may have been scrolled away: the user is to see where something is missing now.
    program.select(program.state.selected)
    program.edit(document, { select: null })
  }

  private addBeside(rungId: string, nodeId?: string) {
    const added = addParallelBranchAtNode(this.program.document, rungId, nodeId)
    if (!this.showContact(rungId, added)) toast('范围内部已有分支接入点，请先调整相关分支')
  }

  private addOver(rungId: string, firstId: string, secondId: string) {
    const added = addParallelOverRange(this.program.document, rungId, firstId, secondId)
    if (!this.showContact(rungId, added)) toast('范围内部已有分支接入点，请先调整相关分支')
  }

  private showContact(rungId: string, { document, id }: Added): boolean {
    if (!id) return false
    this.program.edit(holdingItself(document, rungId, id), { select: { kind: 'contact', rungId, nodeId: id } })
    return true
  }
}

/** A contact beside the start button of a rung that has its coil already is nearly always meant to hold that coil. */
function holdingItself(document: PlcProgramDocument, rungId: string, contactId: string): PlcProgramDocument {
  const rung = findRung(document, rungId)!
  const coil = rung.actions.find(({ type, op }) => type === 'coil' && op === 'out')
  const target = typeof coil?.target === 'string' ? coil.target : ''
  const isRead = collectRungRefs({ ...rung, actions: [], outputBranches: [] }).includes(target)
  return target && !isRead ? setContactAddress(document, rungId, contactId, target) : document
}
