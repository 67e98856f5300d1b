import { requireSignIn } from '#common/user.ts'
import { openDialog, toast } from '#kit/dialogs.ts'
import CodeDialog from '#pages/editing/dialogs/CodeDialog.vue'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import ExamplesDialog from '#pages/plc-editor/dialogs/ExamplesDialog.vue'
import SymbolTableDialog from '#pages/plc-editor/dialogs/SymbolTableDialog.vue'
import type { PlcLine } from '#pages/plc-editor/plc-line.ts'
import type { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import type { ExampleItem } from '#plc/examples/index.ts'
import { exportPlcSource } from '#plc/export/index.ts'
import { openPlcDocument } from '#plc/opening.ts'
import { setSymbolTable } from '#plc/symbols.ts'
import type { SymbolEntry } from '#plc/types.ts'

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

/** The program as text for the software of the real device. */
export async function exportSource({ document }: OpenProgram) {
  if (!(await requireSignIn())) return
  if (document.rungs.length === 0) return toast('当前工程无梯级，无法导出')
  const text = exportPlcSource(document, { includeHeader: true, includeRungComments: true })
  void openDialog(CodeDialog, { title: '导出源码', text })
}

/** A ready-made program takes the place of the open one, which "undo" brings back. */
export async function importExample(program: OpenProgram, keeper: WorkKeeper, line: PlcLine) {
  const { builtInExampleItems: items } = await import('#plc/examples/index.ts')
  const { dialect } = program.document
  const item = await openDialog<ExampleItem | null>(ExamplesDialog, { items, dialect })
  if (!item) return
  try {
    const document = openPlcDocument(item.data)
    const [first] = document.rungs
    const select = first ? ({ kind: 'rung', rungId: first.id } as const) : null
    let isShown = false
    await keeper.replaceWork({
      reason: 'example',
      show: (drawing) => {
        isShown = program.edit(document, { select, drawing })
      },
    })
    if (!isShown) return
    line.send('plc.viewport.scroll', { preset: 'origin' })
    toast(`已导入 ${document.metadata.name}`, { duration: 2000 })
  } catch (error) {
    console.error('[Import Example Error]', item.path, error)
    toast('导入失败，请检查示例格式')
  }
}
