/*
 * Builds the list of tools for the whole sheet from the state of the editor at the moment of the
 * call. The tools send commands to the view, switch modes or open dialogs, and those that change
 * the drawing ask the modes for leave first. Clearing goes through a choice and a confirmation,
 * and emptying the canvas counts as the start of another work.
 */
import { showActions, showModal } from '#kit/dialogs.ts'
import type { Tool } from '#pages/editing/chrome/tools.ts'
import { exportHdImage } from './dialogs/hd-image.ts'
import { exportJson, importJson } from './dialogs/json.ts'
import type { SchemaEditor } from './use-schema-editor.ts'
import { withKey } from './with-key.ts'

/**
 * The shortcut goes in twice: as part of the visible text and as a field of its own.
 */
export const named = (text: string, shortcut: string) => ({ text: withKey(text, shortcut), shortcut })

/** What the editor offers at this moment, in the order of the bar and of the menu. */
export function schematicTools(editor: SchemaEditor): Tool[] {
  // These are plain values read once, so `pressed`, `faded` and the choice of tools hold for this
  // call alone; after a change of mode the list has to be built again.
  const { line, modes, sounds, adder } = editor
  const { learning, marquee, obstacles } = modes.state
  const { isStudy, isStepping } = modes
  const faded = modes.isLocked
  // The check is made when the tool runs, not when the list is built, and `mayEdit` tells the user
  // why nothing happens.
  const edit = (run: () => void) => () => {
    if (modes.mayEdit()) run()
  }

  const drawing: Tool[] = [
    {
      id: 'add',
      ...named('添加', 'A'),
      icon: 'add',
      inBar: true,
      main: true,
      faded,
      run: edit(() => {
        // The editor watches `picker` and lets the adder start anew when it changes.
        editor.state.picker = true
      }),
    },
    {
      id: 'undo',
      ...named('后退', 'Alt+Z'),
      icon: 'undo',
      inBar: true,
      faded,
      run: edit(line.whenLoaded(() => line.send('history.undo'))),
    },
    {
      id: 'redo',
      ...named('前进', 'Alt+Y'),
      icon: 'redo',
      inBar: true,
      faded,
      run: edit(line.whenLoaded(() => line.send('history.redo'))),
    },
    {
      id: 'check',
      ...named('检查', 'C'),
      icon: 'check',
      inBar: true,
      run: line.whenLoaded(() => line.send('schema.check.run')),
    },
    {
      id: 'marquee',
      ...named('框选', 'M'),
      icon: 'marquee',
      inBar: 'with-room',
      pressed: marquee,
      faded: isStepping,
      run: modes.toggleMarquee,
    },
  ]
  // Export only reads and is there in study too; import replaces the drawing and is left out.
  const forDevelopers: Tool[] = [
    { id: 'obstacles', text: '障碍框', icon: 'marquee', pressed: obstacles, run: modes.toggleObstacles },
    { id: 'export-json', text: '导出 JSON', icon: 'source', run: () => void exportJson(editor) },
    ...(isStudy
      ? []
      : [{ id: 'import-json', text: '导入 JSON', icon: 'source', run: edit(() => void importJson(editor)) } as const]),
  ]

  // The order of the spreads is the order of the tools. A study sheet gets neither the drawing
  // tools nor save, template or clear, and as it starts with `learning` on, the picture export is
  // missing until that is switched off.
  return [
    ...(isStudy ? [] : drawing),
    {
      id: 'learning',
      ...named('演示', 'L'),
      icon: 'flow',
      inBar: true,
      pressed: learning,
      run: modes.toggleLearning,
    },
    {
      id: 'stepping',
      ...named(isStepping ? '退出' : '分析', 'D'),
      icon: 'steps',
      inBar: true,
      pressed: isStepping,
      run: modes.toggleStepping,
    },
    ...(isStudy
      ? []
      : [
          { id: 'save', ...named('保存', 'Alt+S'), icon: 'save', inBar: true, run: editor.save } as const,
          {
            id: 'template',
            text: '模板',
            icon: 'examples',
            faded,
            run: edit(() => void adder.startFromTemplate((show) => editor.beginAnew({ reason: 'template', show }))),
          } as const,
        ]),
    {
      id: 'sound',
      text: sounds.on.value ? '关闭声音' : '打开声音',
      icon: sounds.on.value ? 'sound' : 'silent',
      run: () => sounds.toggle(),
    },
    ...(learning
      ? []
      : [
          {
            id: 'hd-image',
            text: '导出高清图',
            icon: 'picture',
            faded: isStepping,
            run: () => void exportHdImage(editor),
          } as const,
        ]),
    ...(import.meta.env.DEV ? forDevelopers : []),
    ...(isStudy
      ? []
      : [
          {
            id: 'clear',
            text: '清空',
            icon: 'clear',
            danger: true,
            faded,
            run: edit(() => void clear(editor)),
          } as const,
        ]),
  ]
}

/** What can be taken away at once, each after a question of its own. */
const CLEARINGS = [
  {
    title: '清空接线',
    content: '会删除当前原理图中的所有连线，但保留所有符号和设备编号，是否继续？',
    // The same work stays open with fewer lines, so the keeper isn't involved.
    run: ({ line }: SchemaEditor) => line.send('line.clear'),
  },
  {
    title: '清空画布',
    content: '会删除除电源点以外的所有符号和连线，并保留当前电源点位置，是否继续？',
    // An emptied canvas counts as another work. Sent straight to the line, it would still be held
    // for the old one, and saving would write over that.
    run: ({ beginAnew, line }: SchemaEditor) =>
      void beginAnew({
        reason: 'scene.clear',
        dismisses: true,
        show: (drawing) => line.send('schema.clear.canvasKeepPower', { drawing }),
      }),
  },
]

async function clear(editor: SchemaEditor) {
  // The answer is an index into `CLEARINGS`, so the actions must keep its order. The first is 0,
  // which is why the next line compares with null instead of testing for a falsy value.
  const chosen = await showActions(CLEARINGS.map(({ title: text }) => ({ text, color: '#111827' })))
  if (chosen === null) return
  const { title, content, run } = CLEARINGS[chosen]!
  if (await showModal({ title, content, confirmText: '继续' })) run(editor)
}
