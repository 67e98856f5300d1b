/*
 * Answers the panel's requests to open a drive's dialog. The constructor registers the listeners;
 * each request loads its dialog's code, opens it, and reports back over the same line. Keypads and
 * terminals go through `openLive`, which ties the dialog to the drive until its subscription ends,
 * while the start configuration is asked for once and answered with one value.
 */
import type { Component } from 'vue'
import { DRIVE_BRANDS, type DriveBrand } from '#drives/brands.ts'
import type { StartConfig } from '#drives/generic/start-config.ts'
import { openDialog } from '#kit/dialogs.ts'
import { fetchCode } from '#kit/late-code.ts'
import type { WorkKeeper } from '#pages/editing/works/work-keeper.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { DrivePanel } from '#view/wiring/commands.ts'

type LateDialog = () => Promise<{ default: Component }>
type LiveDrive = Pick<DrivePanel, 'syncId' | 'value'>

/** The large keypads. Each brings the help on all its parameters along, so it comes when it is first opened. */
const KEYPADS: Readonly<Record<DriveBrand, LateDialog>> = {
  acs510: () => import('./Acs510Panel.vue'),
  v20: () => import('./V20Panel.vue'),
  ms300: () => import('./Ms300Panel.vue'),
  md200: () => import('./Md200Panel.vue'),
}

/** Opens the drives' dialogs over the panel. */
export class DrivePanels {
  private readonly line: PanelLine
  private readonly keeper: Pick<WorkKeeper, 'flush'>

  constructor(line: PanelLine, keeper: Pick<WorkKeeper, 'flush'>, playKeyClick: () => void) {
    this.line = line
    this.keeper = keeper
    for (const brand of DRIVE_BRANDS)
      line.on(`editor.${brand}.panel.open`, (request) => this.openKeypad(brand, request, playKeyClick))
    line.on('editor.acs510.terminals.open', (request) => {
      const close = () => line.send('editor.acs510.terminals.close', { syncId: request.syncId })
      void this.openLive(() => import('./Acs510Terminals.vue'), request, close)
    })
    line.on('editor.vfd.config.open', async ({ callbackId, value: config }) => {
      const dialog = await this.fetch(() => import('./DriveConfigDialog.vue'))
      // Without the dialog's code there is nothing to ask, yet a request with a `callbackId` is
      // still answered below.
      const value = dialog && (await openDialog<StartConfig | null>(dialog.default, { config }))
      if (callbackId) line.send('editor.vfd.config.apply', { callbackId, value })
    })
  }

  private openKeypad(brand: DriveBrand, request: DrivePanel, playKeyClick: () => void) {
    const { callbackId, syncId } = request
    const close = () => this.line.send(`editor.${brand}.panel.close`, { callbackId, syncId })
    /** Gives the drive what was keyed in. */
    const press = (value: unknown) => {
      // A request without a `callbackId` still opens the keypad, but its keys send nothing.
      if (callbackId) this.line.send(`editor.${brand}.panel.apply`, { callbackId, value })
    }
    void this.openLive(KEYPADS[brand], request, close, { press, playKeyClick })
  }

  /** A dialog that follows its drive live; it ends with letting go of the drive. */
  private async openLive(load: LateDialog, { syncId, value }: LiveDrive, letGo: () => void, keys = {}) {
    const dialog = await this.fetch(load)
    // No dialog will ever subscribe here, so nothing else would tell the panel that the drive is
    // free again.
    if (!dialog) return letGo()
    const subscribe = (listener: (value: unknown) => void) => {
      // Without a `syncId` the dialog keeps its first `value`, but ending the subscription must
      // still let go.
      const forget = syncId ? this.line.link.watch(syncId, listener) : () => {}
      // `useLiveState` calls this before the dialog unmounts: first the watching ends, then the
      // panel hears of the close.
      return () => {
        forget()
        letGo()
      }
    }
    void openDialog(dialog.default, { value, subscribe, ...keys })
  }

  private fetch(load: LateDialog) {
    return fetchCode(load, () => this.keeper.flush())
  }
}
