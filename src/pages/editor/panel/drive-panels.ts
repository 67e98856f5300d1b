import { type Component, defineAsyncComponent } from 'vue'
import { DRIVE_BRANDS, type DriveBrand } from '#drives/brands.ts'
import type { StartConfig } from '#drives/generic/start-config.ts'
import { openDialog } from '#kit/dialogs.ts'
import type { PanelLine } from '#pages/editor/panel/panel-line.ts'
import type { DrivePanel } from '#view/wiring/commands.ts'
import DriveConfigDialog from './DriveConfigDialog.vue'

const Acs510Terminals = defineAsyncComponent(() => import('./Acs510Terminals.vue'))

/** The keypad dialog of a drive, as the page mounts it. */
export interface DrivePanelDialog {
  open(
    value: unknown,
    /** Gives the drive what was keyed in. */
    apply: (value: unknown) => void,
    /** Follows the drive live; gives back what ends that, and with it the dialog's hold on the drive. */
    subscribe: (listener: (value: unknown) => void) => () => void,
    playKeyClick: () => void,
  ): void
}

/** A keypad that opens over the page. */
export const keypadDialog = (component: Component): DrivePanelDialog => ({
  open: (value, press, subscribe, playKeyClick) =>
    void openDialog(component, { value, press, subscribe, playKeyClick }),
})

/** Opens the drives' dialogs over the panel. */
export class DrivePanels {
  private readonly line: PanelLine
  private readonly playKeyClick: () => void

  constructor(line: PanelLine, dialogs: Readonly<Record<DriveBrand, DrivePanelDialog>>, playKeyClick: () => void) {
    this.line = line
    this.playKeyClick = playKeyClick
    for (const brand of DRIVE_BRANDS)
      line.on(`editor.${brand}.panel.open`, (request) => this.openVfdBrandPanel(brand, dialogs[brand], request))
    line.on('editor.acs510.terminals.open', ({ syncId, value }) => {
      const subscribe = this.follow(syncId, () => line.send('editor.acs510.terminals.close', { syncId }))
      void openDialog(Acs510Terminals, { value, subscribe })
    })
    line.on('editor.vfd.config.open', async ({ callbackId, value: config }) => {
      const value = await openDialog<StartConfig | null>(DriveConfigDialog, { config })
      if (callbackId) line.send('editor.vfd.config.apply', { callbackId, value })
    })
  }

  private openVfdBrandPanel(brand: DriveBrand, dialog: DrivePanelDialog, request: DrivePanel) {
    const { callbackId, syncId, value } = request
    const close = () => this.line.send(`editor.${brand}.panel.close`, { callbackId, syncId })
    const apply = (keyed: unknown) => {
      if (callbackId) this.line.send(`editor.${brand}.panel.apply`, { callbackId, value: keyed })
    }
    dialog.open(value, apply, this.follow(syncId, close), this.playKeyClick)
  }

  /** Lets a dialog follow its drive; it ends with letting go of the drive. */
  private follow(syncId: string | undefined, letGo: () => void) {
    return (listener: (value: unknown) => void) => {
      const forget = syncId ? this.line.link.watch(syncId, listener) : () => {}
      return () => {
        forget()
        letGo()
      }
    }
  }
}
