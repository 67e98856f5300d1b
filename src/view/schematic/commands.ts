import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { CatalogueItem } from '#catalogue/symbols/palette.ts'
import type { DeviceType, PowerKind, SymbolRole } from '#catalogue/symbols/record.ts'
import type { TemplateId } from '#catalogue/symbols/templates.ts'
import type { HostEvents } from '#view/bridge/host-events.ts'
import type { FrameCommands, FrameEvents, LinePreviewShown } from '#view/frame/commands.ts'
import type { CheckAction, CheckIssue } from './check/issue.ts'
import type { StepStatus } from './circuit/steps/player.ts'
import type { DeviceState } from './model/device-state.ts'
import type { Point, ShapeFields, SwitchConfig } from './model/scene-json.ts'

export { hasOffPosition, normalizeChangeOverSwitchConfig } from './model/switch-config.ts'
export { DEVICE_TYPES, toUpperTag } from './model/tags.ts'
export type { CheckAction, CheckIssue, StepStatus, SwitchConfig }

/**
 * What the page tells the schematic view. Every request with a `requestId` gets an answer that repeats it. A command
 * that could change nothing says why in a toast.
 */
export interface Commands extends FrameCommands {
  'scene.load': SceneLoad
  /** With the states of the devices, unless `includeDeviceState` is false. */
  'scene.snapshot.request': { requestId?: string; reason?: string; includeDeviceState?: boolean }
  /** Without the states of the devices, unless `includeDeviceState` is true. */
  'scene.export.request': { requestId?: string; includeDeviceState?: boolean }
  'schema.export.scene': { requestId?: string; includeDeviceState?: boolean }

  /**
   * Where the next thing goes: with "symbol-add" beside the symbol picker, else the middle of the view. `again`: the
   * picker is open since the last symbol, so the place stays unless the user has moved the view.
   */
  'viewport.center.request': { requestId: string; reason?: string; again?: boolean }
  /**
   * The page lays something over this part of the view, px: what is in sight comes to lie beside it, and goes back when
   * stepping ends.
   */
  'viewport.cover': Point & { width: number; height: number }

  'history.undo': undefined
  'history.redo': undefined

  'mode.marquee.set': { enabled: boolean }
  /** Shows how the current flows. Nothing can be edited meanwhile. */
  'schema.mode.learning.set': { enabled: boolean }
  'schema.learning.set': { enabled: boolean }
  /** Nothing can be edited, with or without other modes; switches still work. */
  'mode.readonly.set': { readonly: boolean }
  /** Symbols stay where they are, and one finger doesn't move the view. */
  'schema.mode.symbolMoveLock.set': { locked: boolean }
  /** The magnifier while a line is drawn. */
  'line.preview.set': { enabled: boolean }
  'schema.linePreview.set': { enabled: boolean }
  /** Shows the boxes that lines are led around. */
  'schema.obstacleDebug.set': { visible: boolean }
  /** On unless `enabled` is false. */
  'audio.set': { enabled: boolean }
  'schema.audio.set': { enabled: boolean }

  /** Each of these answers with "schema.stepDebug.status". Stepping ends marquee and learning mode. */
  'schema.stepDebug.set': { enabled: boolean }
  'schema.stepDebug.start': undefined
  'schema.stepDebug.stop': undefined
  'schema.stepDebug.next': undefined
  'schema.stepDebug.back': undefined
  'schema.stepDebug.complete': undefined

  'selection.clear': undefined
  'selection.remove': undefined
  'selection.rotate': undefined
  'selection.duplicate': undefined
  /** All symbols of the selected one's device, as a new device. */
  'schema.selection.duplicateDeviceGroup': undefined
  /** Shows the handles that bend the selected line. */
  'schema.line.bend': undefined
  /** Selects the next of the lines that lay under the last tap. */
  'schema.line.switchPicked': undefined
  'line.clear': undefined
  'schema.clear.lines': undefined
  /** Everything but the sources. `drawing` here and with a template: see `SceneLoad`. */
  'schema.clear.canvasKeepPower': { drawing?: string } | undefined

  'schema.check.run': undefined
  'schema.check.focus': { issue: CheckIssue }
  /** The page itself asks for the new tag of an "edit_tag". */
  'schema.check.action': { issue: CheckIssue; action: CheckAction }

  'schema.symbol.add': SymbolAdd
  'schema.symbol.suggestTag.request': { requestId: string; item?: CatalogueItem; symbolType?: SymbolType }
  /** Replaces the drawing. */
  'schema.template.insert': { templateId: TemplateId; point?: Point; drawing?: string }

  /** For the selected symbol; with a `symbolId` that one is selected first. */
  'schema.selection.rename.options.request': { requestId: string; symbolId?: string }
  'schema.selection.rename': { tag: string; delaySeconds?: number }
  'schema.selection.text.options.request': { requestId: string }
  'schema.selection.text.update': TextUpdate
  'schema.selection.configurableSwitch.options.request': { requestId: string }
  'schema.selection.configurableSwitch.update': { switchConfig: SwitchConfig; tag?: string }
  'schema.selection.bind.options.request': { requestId: string }
  'schema.selection.bind': { bindResult: BindResult }
}

/** What the schematic view tells the page. "host.textInput.request": a text was tapped twice and asks for its dialog. */
export interface Events extends HostEvents, FrameEvents {
  'scene.loaded': SceneStats & { requestId?: string }
  /** After every change of the drawing, not of the running circuit. */
  'scene.dirty': { dirty: true; reason: string; drawing: string }
  /** `sceneJson` is indented by two spaces; `drawing`: see `SceneLoad`. */
  'scene.snapshot.result': { requestId?: string; sceneJson: string; reason?: string; drawing?: string | undefined }
  /** Without a scene `message` says why. */
  'scene.export.result': { requestId?: string; sceneJson: string; message: string }
  'viewport.center.result': Point & { requestId: string }

  'selection.changed': Selection
  'line.preview.changed': LinePreviewShown
  'schema.stepDebug.status': StepStatus
  'schema.check.result': { issueCount: number; issues: CheckIssue[] }

  'schema.symbol.suggestTag.result': { requestId: string; tag: string }
  'schema.selection.rename.options.result': OptionsAnswer<RenameOptions>
  'schema.selection.text.options.result': OptionsAnswer<TextState>
  'schema.selection.configurableSwitch.options.result': OptionsAnswer<{ config: SwitchConfig; tag: string }>
  'schema.selection.bind.options.result': OptionsAnswer<BindOptions>
}

export interface SceneLoad {
  requestId?: string
  sceneJson: string
  /** The history starts over with this scene. */
  resetHistory?: boolean
  fitView?: boolean
  /** All devices start at rest. */
  resetDeviceState?: boolean
  /** Names what the scene holds, should that be another drawing than the one before: "undo" may bring that back. */
  drawing?: string
}

interface SceneStats {
  symbolCount: number
  lineCount: number
  deviceCount: number
  /** Length of the scene's shortest text. */
  rawCount: number
}

export interface SymbolAdd {
  /** The picker's entry; else `symbolType` names it. */
  item?: CatalogueItem
  symbolType?: SymbolType
  point?: Point
  /** The view's own suggestion when absent. */
  tag?: string
  extInfo?: ShapeFields & {
    switchConfig?: SwitchConfig
    switchPosition?: number
    delaySeconds?: number
    interactionMode?: 'momentary' | 'toggle'
  }
}

/** What is selected, or what a finger is at, and what can be done with it. */
export interface Selection {
  kind: 'multi' | 'symbol' | 'line' | 'drag-line' | 'pending-pin' | 'none'
  title: string
  detail: string
  /** Of "multi". */
  multiCount?: number
  canDelete: boolean
  canRename: boolean
  canEditText?: boolean
  canEditConfig?: boolean
  canRotate: boolean
  /** A tap switches it. */
  canAct: boolean
  canBind: boolean
  canDuplicate: boolean
  canDuplicateDevice: boolean
  canLineFlip: boolean
  canLineBend: boolean
  canLineStraighten: boolean
  canSwitchLine: boolean
  /** Only while somebody looks into the selected symbol. */
  debug: SymbolDebug | null
}

/** All that is known of a symbol, for whoever looks for a fault in the view itself. */
export interface SymbolDebug {
  symbolId: string
  symbolType: SymbolType
  symbolRole: SymbolRole
  symbolRoleLabel: string
  groupIndex: number
  rotation: number
  /** A contact that belongs to no device yet. */
  pending: boolean
  /** As it is shown. */
  tagName: string
  rawTagName: string
  deviceType: DeviceType | null
  deviceTypeLabel: string
  deviceId: string
  bindingKey: string
  state: DeviceState | null
  relatedCount: number
  /** The symbols of its device, itself among them. */
  members: { id: string; title: string; role: SymbolRole; roleLabel: string; status: string }[]
  pins: { id: string; index: number; powers: PowerKind[]; lineCount: number; originPower: PowerKind | null }[]
}

/** `options` is null when the selection has none; `message` then says why. */
export interface OptionsAnswer<Options> {
  requestId: string
  options: Options | null
  message: string
}

export interface RenameOptions {
  title: string
  helperText: string
  tagTips: string
  suggestedTag: string
  showInteractionMode: false
  /** Timer coils: 1 to 30 s. */
  showDelaySecondsInput: boolean
  suggestedDelaySeconds?: number
}

export interface TextState {
  text: string
  fontSize: number
  fill: string
  width: number
  height: number
  /** Its box was drawn by hand and stays as it is. */
  manualSize: boolean
}

/** Without width and height the box follows the text. */
export type TextUpdate = Omit<TextState, 'width' | 'height'> & { width?: number; height?: number }

export interface BindResult {
  tagName: string
  deviceType: DeviceType
}

export interface BindOptions {
  title: string
  helperText: string
  suggestedTag: string
  suggestedDeviceType: DeviceType
  allowedDeviceTypes: readonly DeviceType[]
  existingDevices: {
    deviceId: string
    tagName: string
    deviceType: DeviceType
    bindingKey: string
    memberCount: number
  }[]
}
