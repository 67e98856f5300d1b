import { forEachDrive } from '#drives/brands.ts'
import type { PayloadOf } from '#view/bridge/messages.ts'
import { newCommandId } from '#view/bridge/view-link.ts'
import { errorText, type PageLink } from '#view/frame/page-link.ts'
import type { Commands, DriveAnswer, DrivePanel, Events } from '#view/wiring/commands.ts'
import type { DialogHost, DialogRequests, DrivePanelRequest, LiveStates } from '#view/wiring/run/dialogs.ts'

type Callback = (value?: unknown) => unknown
type Openers = { [Type in keyof DialogRequests]: (request: DialogRequests[Type]) => void }

/** Runs what changes the scene as one step of it. */
type Edit = (change: () => unknown) => Promise<unknown>

/**
 * Takes the dialogs that devices ask for to the page. Functions can't cross the bridge: they stay here under an id that
 * the page's answer repeats. An answer to an id that is used up or unknown does nothing.
 */
export class DialogBridge {
  private readonly page: PageLink<Events>
  private readonly edit: Edit
  private readonly dim: (isDimmed: boolean) => void
  private readonly callbacks = new Map<string, Callback>()
  private readonly liveStates = new Map<string, (() => void) | undefined>()

  /** `dim` is told while a dialog that follows a device lies over the panel. */
  constructor(page: PageLink<Events>, edit: Edit, dim: (isDimmed: boolean) => void) {
    this.page = page
    this.edit = edit
    this.dim = dim
  }

  readonly open: DialogHost = (type, request) => this.openers[type](request)

  private readonly openers: Openers = {
    'show.picker': ({ options, value, cb }) => {
      if (options.length === 0) return
      const index = Number(value)
      const chosen = Number.isInteger(index) ? Math.min(Math.max(index, 0), options.length - 1) : 0
      this.send('editor.picker.open', {
        callbackId: this.keep((choice) => cb(choice as number)),
        options: [...options],
        value: chosen,
      })
    },
    'show.plcEditor': ({ program, dialect, cb }) =>
      this.send('editor.plc.editor.open', { callbackId: this.keep(cb), program, dialect }),
    'show.plcLibrary': ({ dialect, sprites, holds, cb, onNewProgram, onViewCurrentProgram }) =>
      this.send('editor.plc.library.open', {
        callbackId: this.keep(cb),
        newProgramCallbackId: this.keep(onNewProgram),
        viewCurrentCallbackId: this.keep(onViewCurrentProgram),
        dialect,
        sprites,
        holds,
      }),
    'show.plcLadderLive': (live) => this.send('editor.plc.ladderLive.open', live),
    'plc:scanTrace': (trace) => this.send('editor.plc.scanTrace', trace),
    'plc:programUpdated': (update) => this.send('editor.plc.programUpdated', update),
    'plc:gone': (plc) => this.send('editor.plc.ladderLive.end', plc),
    'show.vfdMenu': ({ value, cb }) => this.send('editor.vfd.config.open', { callbackId: this.keep(cb), value }),
    'show.acs510Terminals': ({ value, bindSync }) =>
      this.send('editor.acs510.terminals.open', { syncId: this.follow(bindSync), value }),
    ...forEachDrive(
      (brand) => `show.${brand}Panel` as const,
      (brand) => (panel: DrivePanelRequest) => this.page.emit(`editor.${brand}.panel.open`, this.drivePanel(panel)),
    ),
  }

  /** The user has chosen: the device takes it as one edit. False when nobody waits for it any more. */
  async answer(id: string, value: unknown): Promise<boolean> {
    const callback = this.callbacks.get(id)
    if (!callback) return false
    this.callbacks.delete(id)
    try {
      await this.edit(() => callback(value))
      return true
    } catch (error) {
      // The device didn't take it, so the user may try again.
      this.callbacks.set(id, callback)
      throw error
    }
  }

  /** A program for a PLC. The page hears whether the PLC has taken it. */
  async download({ requestId, callbackId, program }: Commands['editor.plc.program.apply']): Promise<void> {
    try {
      if (!(await this.answer(callbackId, program))) throw new Error('PLC 已不再等待程序，请重新下载')
      this.send('editor.plc.program.applied', { requestId, ok: true })
    } catch (error) {
      this.send('editor.plc.program.applied', { requestId, ok: false, message: errorText(error) })
    }
  }

  async applyPickerSelection({ callbackId, index }: Commands['editor.picker.apply']): Promise<void> {
    if (Number.isInteger(index) && index >= 0) await this.answer(callbackId, index)
  }

  /** Without a value the dialog was left, or the page has none. */
  async applyVfdConfig({ callbackId, value }: Commands['editor.vfd.config.apply']): Promise<void> {
    if (value == null) this.run(callbackId)
    else await this.answer(callbackId, value)
  }

  /** Most keys change nothing that is kept; the drive itself knows which do. */
  applyDrivePanel({ callbackId, value }: DriveAnswer) {
    this.callbacks.get(callbackId)?.(value)
  }

  /** Answers that change nothing by themselves, such as a wish for another dialog. */
  run(id: string) {
    const callback = this.callbacks.get(id)
    callback?.()
    this.callbacks.delete(id)
  }

  close({ callbackId, syncId }: { callbackId?: string; syncId?: string }) {
    if (callbackId) this.callbacks.delete(callbackId)
    if (!syncId) return
    this.liveStates.get(syncId)?.()
    this.liveStates.delete(syncId)
    this.dim(this.liveStates.size > 0)
    this.page.forget(syncId)
  }

  destroy() {
    for (const syncId of [...this.liveStates.keys()]) this.close({ syncId })
    this.callbacks.clear()
  }

  private send<Type extends keyof Events>(type: Type, ...payload: PayloadOf<Events, Type>) {
    this.page.emit(type, ...payload)
  }

  private drivePanel({ value, bindSync, cb }: DrivePanelRequest): DrivePanel {
    const syncId = this.follow(bindSync)
    return { callbackId: this.keep(cb), syncId, value }
  }

  private keep(callback: Callback | undefined): string | undefined {
    if (!callback) return
    const id = newCommandId('editor-bridge-callback')
    this.callbacks.set(id, callback)
    return id
  }

  /** The page sees the device's latest state under this id while its dialog is open. */
  private follow(bind: LiveStates | undefined): string | undefined {
    if (!bind) return
    const id = newCommandId('editor-bridge-sync')
    this.liveStates.set(id, undefined)
    this.dim(true)
    const end = bind((state) => {
      if (this.liveStates.has(id)) this.page.publish(id, state)
    })
    this.liveStates.set(id, end)
    return id
  }
}
