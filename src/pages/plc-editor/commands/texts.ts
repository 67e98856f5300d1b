import { isPlainText } from '#common/plain-text.ts'
import { promptText, toast } from '#kit/dialogs.ts'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import { selectedElement } from '#pages/plc-editor/program/selected.ts'
import { setNodeComment } from '#plc/condition-edits.ts'
import { plainFormat } from '#plc/display.ts'
import { findInstructionDefinition } from '#plc/instructions/index.ts'
import { setRungTitle } from '#plc/rung-edits.ts'
import { findRung } from '#plc/rungs.ts'
import { setSymbol, symbolFor } from '#plc/symbols.ts'
import type { ProgramMetadata } from '#plc/types.ts'

interface Asking {
  title: string
  value: string
  placeholder: string
  allowEmpty?: boolean
  multiline?: boolean
}

/** Null when the user gave up. */
async function ask({ allowEmpty = true, multiline = false, ...options }: Asking): Promise<string | null> {
  const text = await promptText({
    ...options,
    multiline,
    maxLength: multiline ? 500 : 120,
    accept: (typed) => (typed.trim() ? isPlainText(typed, { lines: multiline }) : allowEmpty),
  })
  return text === null ? null : text.trim()
}

/** Names and notes of a program. */
export class Texts {
  private readonly program: OpenProgram

  constructor(program: OpenProgram) {
    this.program = program
  }

  /** The name of the device that the selected element stands for; other elements have a comment of their own. */
  editComment = async () => {
    const { document, state } = this.program
    const { rung, node, action } = selectedElement(document, state.selected) ?? {}
    if (!rung || !(node || action)) return toast('请先选中元件')
    if (action) return this.nameDevice(findInstructionDefinition(action.type)?.getPrimaryRef(action) ?? '')
    if (node?.type === 'contact') return this.nameDevice(node.ref)
    const text = await ask({
      title: '编辑注释',
      value: node!.comment ?? '',
      placeholder: '请输入注释，留空则清除',
    })
    if (text === null) return
    this.program.edit(setNodeComment(this.program.document, rung.id, node!.id, text), { category: 'parameter' })
  }

  private async nameDevice(address: string) {
    if (!address) return toast('当前动作没有可绑定的地址')
    const { document } = this.program
    const shown = plainFormat(document.dialect).formatDeviceRef(address)
    const text = await ask({
      title: '编辑符号名',
      value: symbolFor(document, address)?.symbol ?? '',
      placeholder: `${shown} 的符号名，留空则移除`,
    })
    if (text === null) return
    const field = 'metadata.symbolTable'
    this.program.edit(setSymbol(this.program.document, address, text), { category: 'parameter', field })
  }

  editTitle = () =>
    this.editMetadata('name', { title: '修改工程标题', placeholder: '请输入整张梯形图标题', allowEmpty: false })

  editDescription = () =>
    this.editMetadata('description', { title: '修改工程描述', placeholder: '请输入整张梯形图描述', multiline: true })

  private async editMetadata(key: 'name' | 'description', asking: Omit<Asking, 'value'>) {
    const text = await ask({ ...asking, value: this.program.document.metadata[key] })
    if (text !== null) this.setMetadata({ [key]: text }, key)
  }

  setMetadata(part: Partial<ProgramMetadata>, key: keyof ProgramMetadata) {
    const { document } = this.program
    if (document.metadata[key] === part[key]) return
    const metadata = { ...document.metadata, ...part }
    this.program.edit({ ...document, metadata }, { category: 'parameter', field: `metadata.${key}` })
  }

  editRungTitle = async (rungId: string) => {
    const rung = findRung(this.program.document, rungId)
    if (!rung) return toast('未找到当前梯级')
    const text = await ask({ title: '修改梯级注释', value: rung.title, placeholder: '请输入该梯级注释' })
    if (text === null) return
    this.program.edit(setRungTitle(this.program.document, rungId, text), { category: 'parameter', field: 'rung.title' })
  }
}
