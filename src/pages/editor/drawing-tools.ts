/*
 * Builds the tool lists that the editor's bar and menu show for the wiring panel. Each call reads
 * the editor's state at that moment and returns fresh entries, so texts, icons and `idle` change
 * only when a list is built again. An exercise swaps adding, saving and clearing for the check and
 * its pictures. When run, a tool sends the panel a command or calls the editor's own parts, and
 * `line.whenLoaded` wraps those that act on a loaded scene.
 */
import { platform } from '#kit/device.ts'
import { previewPictures } from '#kit/media.ts'
import type { Tool } from '#pages/editing/chrome/tools.ts'
import type { Practice } from './scene/opening.ts'
import type { Editor } from './use-editor.ts'

const ZOOM_STEP = 0.2

/** What the editor offers on this panel at this moment, in the order of the bar and of the menu. */
export function drawingTools(editor: Editor): Tool[] {
  const { line, work, panel, drawing, replay, checking } = editor
  const { practice } = work

  const onFreePanel: Tool[] = [
    { id: 'add', text: '添加', icon: 'add', inBar: true, main: true, shortcut: 'A', run: editor.togglePicker },
  ]
  // Needs both: with a practice but no `checking` this is empty, so the pictures go together with
  // the check.
  const inExercise: Tool[] =
    checking && practice
      ? [
          {
            id: 'verify',
            text: '校验',
            icon: 'check',
            inBar: true,
            main: true,
            run: line.whenLoaded(() => void checking.open()),
          },
          ...referencesOf(practice),
        ]
      : []
  // Calling this while the list is built only makes the handler; the signed step, 0.2 or -0.2, is
  // sent when the tool runs.
  const zoom = (delta: number) => () => line.send('viewport.zoom', { delta })
  const withMouse: Tool[] = [
    { id: 'zoom-in', text: '放大', icon: 'zoomIn', shortcut: 'Alt+=', run: zoom(ZOOM_STEP) },
    { id: 'zoom-out', text: '缩小', icon: 'zoomOut', shortcut: 'Alt+-', run: zoom(-ZOOM_STEP) },
  ]
  // The text names what a press will do, the icon what holds now. While locked, the press sends
  // `locked: false`.
  const locked = panel.moveLocked

  return [
    ...(practice ? inExercise : onFreePanel),
    {
      id: 'undo',
      text: '后退',
      icon: 'undo',
      inBar: true,
      shortcut: 'Alt+Z',
      idle: !panel.history.canUndo,
      run: line.whenLoaded(() => line.send('history.undo')),
    },
    {
      id: 'redo',
      text: '前进',
      icon: 'redo',
      inBar: true,
      shortcut: 'Alt+Y',
      idle: !panel.history.canRedo,
      run: line.whenLoaded(() => line.send('history.redo')),
    },
    {
      id: 'lock',
      text: locked ? '解锁' : '锁定',
      icon: locked ? 'lock' : 'unlock',
      inBar: true,
      pressed: locked,
      run: line.whenLoaded(() => line.send('editor.symbol.lockMove.set', { locked: !locked })),
    },
    ...(practice
      ? []
      : [{ id: 'save', text: '保存', icon: 'save', inBar: true, shortcut: 'Alt+S', run: editor.save } as const]),
    { id: 'beautify', text: '规整', icon: 'beautify', run: line.whenLoaded(() => line.send('line.beautify')) },
    {
      id: 'manual',
      text: drawing.manual.value ? '自动画线' : '手动画线',
      icon: 'manual',
      // `toggle` is a method that uses `this`, so it is called on `drawing`; `replay.start` is an
      // arrow field and can be handed over bare.
      run: () => drawing.toggle(),
    },
    { id: 'traceback', text: '回放', icon: 'play', run: line.whenLoaded(replay.start) },
    soundTool(editor),
    { id: 'reset-line', text: '重置接线', icon: 'unplug', run: line.whenLoaded(() => work.clearLines()) },
    { id: 'reset', text: '重置全部', icon: 'reset', run: line.whenLoaded(() => void work.reset()) },
    ...(practice
      ? []
      : [{ id: 'clear', text: '清空', icon: 'clear', run: line.whenLoaded(() => void work.clear()) } as const]),
    ...(platform() === 'desktop' ? withMouse : []),
  ]
}

/** Beside the replay's own, while an exercise is demonstrated. */
export const demonstrationTools = (editor: Editor): Tool[] => [
  ...(editor.work.practice ? referencesOf(editor.work.practice) : []),
  soundTool(editor),
]

/** The exercise's diagram and the picture of its solution. */
function referencesOf({ schematicUrl, referenceUrl }: Practice): Tool[] {
  // Leaves out a missing picture so that `start` counts only what is there: the reference opens at
  // 1 after a schematic, at 0 when it is alone.
  const pictures = [schematicUrl, referenceUrl].filter(Boolean)
  const preview = (url: string) => () => previewPictures(pictures, { start: pictures.indexOf(url) })
  const tools: Tool[] = []
  if (schematicUrl)
    tools.push({ id: 'preview-schema', text: '原理图', icon: 'diagram', inBar: true, run: preview(schematicUrl) })
  if (referenceUrl)
    tools.push({ id: 'preview-link', text: '参考图', icon: 'picture', keepsMenu: true, run: preview(referenceUrl) })
  return tools
}

const soundTool = ({ sounds }: Editor): Tool => ({
  id: 'audio',
  text: sounds.on.value ? '关闭' : '打开',
  icon: sounds.on.value ? 'sound' : 'silent',
  run: () => sounds.toggle(),
})
