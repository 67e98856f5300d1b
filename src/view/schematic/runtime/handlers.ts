/*
 * Builds the table that answers each command of the page. It starts from the frame's own handlers,
 * so a key written later replaces one of the same name. Work on the sheet goes through `on`, or
 * through `edit`, which adds a toast when the work returns false or throws. Requests for options,
 * a tag or a point read `view.editor` themselves, because the page gets its answer even while
 * there is no renderer.
 */
import { catalogueItem } from '#catalogue/symbols/palette.ts'
import type { Handlers } from '#view/bridge/messages.ts'
import type { EditorView } from '#view/frame/editor-view.ts'
import { errorText } from '#view/frame/page-link.ts'
import { runCheckEngine } from '#view/schematic/check/engine.ts'
import type { Commands, Events, OptionsAnswer } from '#view/schematic/commands.ts'
import { centrePoint, DEFAULT_POINT, roomAboveTools, roomLeft, type ViewPlace } from './add-point.ts'
import { duplicate, duplicateDevice } from './editing/copies.ts'
import { clearLines, keepSources, removeSelected, turnSelected } from './editing/removals.ts'
import { configureSwitch, switchOptions } from './editing/switch-config.ts'
import { bindOptions, bindSelected, rename, renameOptions } from './editing/tags.ts'
import { textOptions, updateText } from './editing/texts.ts'
import type { SchemRenderer } from './schem-renderer.ts'

type Frame = EditorView<Commands, Events, SchemRenderer>

/** What the view does beside its sheet. */
interface View extends Pick<Frame, 'on' | 'needed' | 'frameHandlers' | 'setLinePreviewMode' | 'page' | 'editor'> {
  readonly place: ViewPlace
  loadScene: Handlers<Commands>['scene.load']
  snapshotScene: Handlers<Commands>['scene.snapshot.request']
  exportScene: Handlers<Commands>['scene.export.request']
  toast(title: string): void
}

/**
 * Each name is the middle part of an event name: `bind` leads to
 * `schema.selection.bind.options.result`, from which `OptionsOf` infers what its finder has to
 * return.
 */
type OptionsName = 'rename' | 'text' | 'configurableSwitch' | 'bind'
type OptionsOf<Name extends OptionsName> =
  Events[`schema.selection.${Name}.options.result`] extends OptionsAnswer<infer Options> ? Options : never

/** What each command does. */
export function handlersOf(view: View): Handlers<Commands> {
  // `editor` is not taken along here: it can be empty now and filled later, so the handlers read
  // it from `view` at each call.
  const { on, page } = view

  /** An edit that the user waits for: if nothing comes of it, a toast says why. */
  const edit = <Payload>(work: (renderer: SchemRenderer, payload: Payload) => boolean, otherwise: string) =>
    on<Payload>((renderer, payload) => {
      // False gives the command's fixed text, a throw gives the text of its error. The throw ends
      // here and doesn't reach `on`.
      try {
        if (!work(renderer, payload)) view.toast(otherwise)
      } catch (error) {
        view.toast(errorText(error))
      }
    })

  /** A copy goes where there is room for it, which may be out of sight. */
  const copy = (make: typeof duplicate) => (renderer: SchemRenderer) => {
    // The copy has to exist before it can be shown. When none was made the view stays where it is,
    // and the false result lets `edit` show its toast.
    const done = make(renderer)
    if (done) renderer.showSelected(roomAboveTools(renderer.app.size))
    return done
  }

  // Makes the handler for one kind of options request. `Name` ties the finder to the event, so a
  // finder with options of another shape doesn't compile.
  const options =
    <Name extends OptionsName>(name: Name, find: (renderer: SchemRenderer) => OptionsOf<Name> | null, none: string) =>
    ({ requestId, symbolId }: { requestId: string; symbolId?: string }) => {
      const { editor } = view
      // `find` gets nothing but the renderer, so a symbol named in the request has to be focused
      // before it is called.
      if (symbolId) editor?.focus(symbolId)
      const found = editor && find(editor)
      // An empty message means that options were found. Otherwise it tells a missing renderer from
      // a selection that `find` has nothing for.
      const message = editor ? (found ? '' : none) : 'SchemRenderer 尚未初始化'
      // The compiler can't match a payload to an event whose name is still generic, hence the
      // cast. It also hides mistakes in the other fields, so keep them in step with
      // `OptionsAnswer` by hand.
      page.emit(`schema.selection.${name}.options.result`, { requestId, options: found, message } as never)
    }

  const learn = on<Commands['schema.learning.set']>((renderer, { enabled }) => renderer.setLearning(enabled === true))
  const magnify = ({ enabled }: { enabled: boolean }) => view.setLinePreviewMode(enabled === true)
  // Here a missing value means on, and only an explicit false turns the sound off. For learning it
  // is the other way round: only true turns it on.
  const setAudio = on<Commands['audio.set']>((renderer, { enabled }) => renderer.setAudioEnabled(enabled !== false))
  const setStepping = (isOn: boolean) => on((renderer) => renderer.setStepping(isOn))
  const clearWires = edit((renderer) => clearLines(renderer), '当前没有可清空的连线')

  return {
    ...view.frameHandlers,

    'scene.load': (load) => view.loadScene(load),
    'scene.snapshot.request': (request) => view.snapshotScene(request),
    'scene.export.request': (request) => view.exportScene(request),
    'schema.export.scene': (request) => view.exportScene(request),
    'viewport.center.request': ({ requestId, reason, again = false }) => {
      const { editor } = view
      const isToAdd = reason === 'symbol-add'
      // Only a symbol to be added has a place looked for; any other reason gets the centre.
      // Without a renderer or a place found, `DEFAULT_POINT` is sent below.
      const point = editor && (isToAdd ? editor.addPlace.find(view.place, again) : centrePoint(editor.app))
      page.emit('viewport.center.result', { requestId, ...(point ?? DEFAULT_POINT) })
    },

    'viewport.cover': on((renderer, covered) => renderer.moveBeside(covered)),

    'history.undo': edit((renderer) => renderer.edits.undo(), '没有可后退操作'),
    'history.redo': edit((renderer) => renderer.edits.redo(), '没有可前进操作'),

    'mode.marquee.set': on((renderer, { enabled }) => renderer.setMarquee(enabled === true)),
    'schema.mode.learning.set': learn,
    'schema.learning.set': learn,
    'mode.readonly.set': on((renderer, { readonly }) => renderer.setReadonly(readonly === true)),
    'schema.mode.symbolMoveLock.set': on((renderer, { locked }) => renderer.setSymbolsLocked(locked === true)),
    'line.preview.set': magnify,
    'schema.linePreview.set': magnify,
    'schema.obstacleDebug.set': on(({ view }, { visible }) => view.obstacles.setVisible(visible === true)),
    'audio.set': setAudio,
    'schema.audio.set': setAudio,

    'schema.stepDebug.set': on((renderer, { enabled }) => renderer.setStepping(enabled === true)),
    'schema.stepDebug.start': setStepping(true),
    'schema.stepDebug.stop': setStepping(false),
    'schema.stepDebug.next': on(({ running }) => running.steps.next()),
    'schema.stepDebug.back': on(({ running }) => running.steps.back()),
    'schema.stepDebug.complete': on(({ running }) => running.steps.complete()),

    'selection.clear': on(({ selection }) => selection.clear()),
    'selection.remove': edit((renderer) => removeSelected(renderer), '当前没有可删除项'),
    'selection.rotate': edit((renderer) => turnSelected(renderer), '当前没有可旋转的符号'),
    'selection.duplicate': edit(copy(duplicate), '当前对象不可复制'),
    'schema.selection.duplicateDeviceGroup': edit(copy(duplicateDevice), '当前没有可复制的设备组'),
    'schema.line.bend': edit((renderer) => renderer.showBends(), '当前连线不可加拐'),
    'schema.line.switchPicked': edit(({ selection }) => selection.switchPicked(), '当前没有可切换的连线'),
    'line.clear': clearWires,
    'schema.clear.lines': clearWires,
    'schema.clear.canvasKeepPower': edit(
      (renderer, options) => keepSources(renderer, options?.drawing),
      '当前画布已经只剩电源点',
    ),

    'schema.check.run': on(({ sheet }) => {
      // No rules are named here, whereas the fault prompts ask for `short_circuit` alone.
      const issues = runCheckEngine(sheet)
      page.emit('schema.check.result', { issueCount: issues.length, issues })
    }),
    'schema.check.focus': on((renderer, { issue }) => void renderer.focusIssue(issue)),
    'schema.check.action': edit((renderer, { issue, action }) => {
      // Any action but a binding only leads to the place. Its fields go over those of the issue,
      // so a `symbolId` of its own wins.
      if (action?.type !== 'bind_to_device') return renderer.focusIssue({ ...issue, ...action })
      // `bindSelected` is given no symbol, so the focus has to come first. It also stands when the
      // target turns out to be missing below.
      renderer.focus(action.symbolId ?? issue.symbolId)
      const { deviceType, tagName } = action
      if (!deviceType || !tagName) throw new Error('缺少绑定目标')
      // A plain false would show the text about a symbol that is gone, so a refused binding is
      // thrown with its own text.
      if (!bindSelected(renderer, { deviceType, tagName }, action.contactIds)) throw new Error('当前模式不支持编辑')
      view.toast(`已绑定到 ${tagName}`)
      return true
    }, '问题所在的符号已不在图纸上'),

    'schema.symbol.add': edit((renderer, { item, symbolType, point, tag, extInfo }) => {
      // A complete `item` wins; the catalogue is asked only when there is a type and no item.
      const entry = item ?? (symbolType && catalogueItem(symbolType))
      if (!entry) throw new Error('缺少符号类型')
      if (!renderer.addSymbol(entry, point ?? DEFAULT_POINT, tag, extInfo)) return false
      // Runs only after a symbol was added. It uses the room that `view.place` leaves, while a
      // copy uses the room above the tools.
      renderer.showSelected(roomLeft(renderer.app.size, view.place))
      return true
    }, '添加符号失败'),
    'schema.symbol.suggestTag.request': ({ requestId, item, symbolType }) => {
      const entry = item ?? (symbolType && catalogueItem(symbolType))
      // `||` also passes over an empty suggestion: then the entry's prefix is sent, and an empty
      // text if the type is unknown or has no prefix.
      const tag = (entry && view.editor?.suggestTag(entry)) || entry?.defaultTagPrefix || ''
      page.emit('schema.symbol.suggestTag.result', { requestId, tag })
    },
    'schema.template.insert': edit((renderer, { templateId, point, drawing }) => {
      if (!templateId) throw new Error('缺少模板 ID')
      return renderer.insertTemplate(templateId, point ?? DEFAULT_POINT, drawing)
    }, '当前模式不支持编辑'),

    'schema.selection.rename.options.request': options('rename', renameOptions, '当前对象不可修改'),
    'schema.selection.rename': edit(
      (renderer, { tag, delaySeconds }) => rename(renderer, tag, delaySeconds),
      '当前编号未变化',
    ),
    'schema.selection.text.options.request': options('text', textOptions, '当前文本不可编辑'),
    'schema.selection.text.update': edit((renderer, update) => updateText(renderer, update), '当前文本不可编辑'),
    'schema.selection.configurableSwitch.options.request': options(
      'configurableSwitch',
      switchOptions,
      '当前开关不可配置',
    ),
    'schema.selection.configurableSwitch.update': edit(
      (renderer, { switchConfig, tag }) => configureSwitch(renderer, switchConfig, tag),
      '当前开关配置未变化',
    ),
    'schema.selection.bind.options.request': options('bind', bindOptions, '当前符号不可绑定'),
    'schema.selection.bind': edit((renderer, { bindResult }) => {
      // Thrown, so that a missing payload gets another toast than a binding that changes nothing.
      if (!bindResult) throw new Error('缺少绑定结果')
      return bindSelected(renderer, bindResult)
    }, '当前绑定未变化或不可绑定'),
  }
}
