import { requireSignIn } from '#common/user.ts'
import { openDialog, showActions, showModal, toast } from '#kit/dialogs.ts'
import { fetchCode } from '#kit/late-code.ts'
import CodeDialog from '#pages/editing/dialogs/CodeDialog.vue'
import ExamplesDialog from '#pages/plc-editor/dialogs/ExamplesDialog.vue'
import SymbolTableDialog from '#pages/plc-editor/dialogs/SymbolTableDialog.vue'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import type { PlcEditor } from '#pages/plc-editor/use-plc-editor.ts'
import { dialectCatalogue, dialectEntry } from '#plc/dialects.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { ExampleItem } from '#plc/examples/index.ts'
import { exportPlcSource } from '#plc/export/index.ts'
import { openPlcDocument } from '#plc/opening.ts'
import { setSymbolTable } from '#plc/symbols.ts'
import type { Dialect, PlcProgramDocument, SymbolEntry } from '#plc/types.ts'

/** The names of addresses. Every change of the list is one of the program. */
export const openSymbolTable = (program: OpenProgram) =>
  openDialog(SymbolTableDialog, {
    dialect: program.document.dialect,
    entries: program.document.metadata.symbolTable ?? [],
    save(entries: SymbolEntry[]) {
      const changed = setSymbolTable(program.document, entries)
      program.edit(changed, { category: 'parameter', field: 'metadata.symbolTable' })
    },
  })

/** Where the text doesn't fit the PLC that people have in mind. */
const SOURCE_NOTES: Partial<Record<Dialect, string>> = {
  fx: '用于 GX Works3（FX5 系列）。FX3U 用 GX Works2 编程，软元件的写法不同，例如 SM8000 要改回 M8000。',
  'inovance-h': '按三菱 GX Works3 的写法生成，用于汇川的编程软件时要改写。',
}

/** The program as text for the software of the real device. */
export async function exportSource({ document }: OpenProgram) {
  if (!(await requireSignIn())) return
  if (document.rungs.length === 0) return toast('当前工程无梯级，无法导出')
  const text = exportPlcSource(document, { includeHeader: true, includeRungComments: true })
  void openDialog(CodeDialog, { title: '导出源码', text, note: SOURCE_NOTES[document.dialect] })
}

/** A ready-made program takes the place of the open one, which "undo" brings back. */
export async function importExample(editor: Editor) {
  const { program, keeper } = editor
  const examples = await fetchCode(
    () => import('#plc/examples/index.ts'),
    () => keeper.flush(),
  )
  if (!examples) return
  const { dialect } = program.document
  const item = await openDialog<ExampleItem | null>(ExamplesDialog, { items: examples.builtInExampleItems, dialect })
  if (!item) return
  try {
    const document = openPlcDocument(item.data)
    if (document.dialect !== dialect && !(await acceptsFamily(document.dialect))) return
    if (await replaceProgram(editor, document, 'example')) toast(`已导入 ${document.metadata.name}`, { duration: 2000 })
  } catch (error) {
    console.error('[Import Example Error]', item.path, error)
    toast('导入失败，请检查示例格式')
  }
}

const acceptsFamily = (dialect: Dialect) =>
  showModal({
    title: '导入示例',
    content: `这是${dialectEntry(dialect).family}的示例，与当前程序的类型不同。导入后按示例的类型编辑，是否继续？`,
    confirmText: '导入',
  })

/** An empty program for one of the families; "undo" brings the open one back. */
export async function beginProgram(editor: Editor) {
  const chosen = await showActions(
    dialectCatalogue.map(({ family, title }) => ({ text: family, note: title })),
    { title: '新建程序' },
  )
  const entry = chosen === null ? undefined : dialectCatalogue[chosen]
  if (entry) await replaceProgram(editor, createEmptyPlcDocument(entry.id), 'new-program')
}

type Editor = Pick<PlcEditor, 'program' | 'keeper' | 'line'>

/** It is another work, with a draft of its own. False where nothing may be edited now. */
async function replaceProgram({ program, keeper, line }: Editor, document: PlcProgramDocument, reason: string) {
  const [first] = document.rungs
  const select = first ? ({ kind: 'rung', rungId: first.id } as const) : null
  let isShown = false
  await keeper.replaceWork({
    reason,
    show: (drawing) => {
      isShown = program.edit(document, { select, drawing })
    },
  })
  if (isShown) line.send('plc.viewport.scroll', { preset: 'origin' })
  return isShown
}
