import type { Tool } from '#pages/editing/chrome/tools.ts'
import { beginProgram, exportSource, importExample, openSymbolTable } from './commands/dialogs.ts'
import type { PlcEditor } from './use-plc-editor.ts'

/** What the editor offers at this moment, in the order of the bar and of the menu. */
export function ladderTools(editor: PlcEditor): Tool[] {
  const { line, stage, program, rungs, debugging, save, fromHardware } = editor
  const { mode, fitMode } = stage.state
  const saving: Tool = { id: 'save', text: '保存', icon: 'save', inBar: true, shortcut: 'Alt+S', run: save }
  const debug: Tool = { id: 'debug', text: '调试', icon: 'debug', inBar: true, run: debugging.start }
  if (mode !== 'edit')
    return [
      { id: 'edit', text: '退出预览', icon: 'back', inBar: true, run: stage.leavePreview },
      {
        id: 'fit-page',
        text: '适应整页',
        icon: 'fitPage',
        inBar: true,
        pressed: fitMode === 'page',
        run: () => stage.fit('page'),
      },
      {
        id: 'fit-width',
        text: '适应宽度',
        icon: 'fitWidth',
        inBar: true,
        pressed: fitMode === 'width',
        run: () => stage.fit('width'),
      },
      debug,
      saving,
    ]
  const { canUndo, canRedo } = program.state
  // On a slow line a saved program comes late. What is drawn before that would be taken for it, and saved in its place.
  const whenOpen = (run: () => unknown) => line.whenLoaded(() => void run())
  const addRung = whenOpen(rungs.addRung)
  return [
    { id: 'add-rung', text: '新增梯级', icon: 'add', inBar: true, main: true, shortcut: 'A', run: addRung },
    { id: 'undo', text: '后退', icon: 'undo', inBar: true, shortcut: 'Alt+Z', idle: !canUndo, run: program.undo },
    { id: 'redo', text: '前进', icon: 'redo', inBar: true, shortcut: 'Alt+Y', idle: !canRedo, run: program.redo },
    debug,
    { id: 'preview', text: '预览', icon: 'preview', run: () => void stage.enterPreview() },
    saving,
    { id: 'symbols', text: '符号表', icon: 'symbols', run: whenOpen(() => openSymbolTable(program)) },
    { id: 'source', text: '导出源码', icon: 'source', run: whenOpen(() => exportSource(program)) },
    { id: 'examples', text: '导入示例', icon: 'examples', run: whenOpen(() => importExample(editor)) },
    // A PLC on the panel waits for a program of its own family.
    ...(fromHardware
      ? []
      : [{ id: 'new', text: '新建程序', icon: 'add', run: whenOpen(() => beginProgram(editor)) } as const]),
  ]
}
