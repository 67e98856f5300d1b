/*
 * Lists the tools that fit the selection, judged by its kind and by what the view says it allows.
 * Most commands go straight to the line behind a check of the modes, while editing and binding go
 * through the selection editor, which asks the user in a dialog.
 */
import type { Tool } from '#pages/editing/chrome/tools.ts'
import { named } from './schematic-tools.ts'
import type { SchemaEditor } from './use-schema-editor.ts'

/** What can be done with the selected symbol, line or group; none while there is nothing to do. */
export function selectionTools({ line, modes, editing, state: { selection } }: SchemaEditor): Tool[] {
  // Study, stepping and learning each empty the list.
  if (modes.isLocked) return []
  const { kind, canDelete, canRename, canEditText, canEditConfig } = selection
  const isSymbol = kind === 'symbol'
  const edit = (run: () => void) => () => {
    if (modes.mayEdit()) run()
  }
  // A condition that fails leaves false or undefined in its place, which the filter at the end
  // takes out.
  const tools: (Tool | false | undefined)[] = [
    isSymbol &&
      (canRename || canEditText || canEditConfig) && {
        id: 'edit',
        ...named('编辑', 'F2'),
        icon: 'edit',
        // No `edit` wrapper here or at `bind`: the selection editor asks `mayEdit` itself before
        // it requests options, and a second check would show the user the same toast twice.
        run: () => void editing.edit(selection),
      },
    isSymbol &&
      selection.canRotate && {
        id: 'rotate',
        ...named('旋转', 'R'),
        icon: 'reset',
        run: edit(() => line.send('selection.rotate')),
      },
    isSymbol &&
      selection.canDuplicate && {
        id: 'duplicate',
        ...named('复制', 'Alt+D'),
        icon: 'copy',
        run: edit(() => line.send('selection.duplicate')),
      },
    isSymbol &&
      selection.canDuplicateDevice && {
        id: 'duplicate-device',
        text: '复制组',
        icon: 'copyGroup',
        run: edit(() => line.send('schema.selection.duplicateDeviceGroup')),
      },
    isSymbol && selection.canBind && { id: 'bind', text: '绑定', icon: 'bind', run: () => void editing.bind() },
    kind === 'line' &&
      selection.canLineBend && {
        id: 'bend',
        ...named('编辑', 'F2'),
        icon: 'edit',
        run: edit(() => line.send('schema.line.bend')),
      },
    canDelete && {
      id: 'remove',
      ...named('删除', 'Del'),
      icon: 'remove',
      danger: true,
      run: edit(() => line.send('selection.remove')),
    },
  ]
  return tools.filter((tool) => !!tool)
}
