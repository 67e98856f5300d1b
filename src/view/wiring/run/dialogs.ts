import type { DriveBrand } from '#drives/brands.ts'

/** Calls `push` with every new state until the answer is called. */
export type LiveStates = (push: (state: unknown) => void) => (() => void) | undefined

export interface DrivePanelRequest {
  value: unknown
  bindSync?: LiveStates
  /** Runs at every change that the user makes in the open panel. */
  cb(value: unknown): void
}

type DriveRequests = { [Brand in DriveBrand as `show.${Brand}Panel`]: DrivePanelRequest }

/** Dialogs that devices ask the page for. What the user chooses comes back through the callbacks, as an edit. */
export interface DialogRequests extends DriveRequests {
  'show.picker': { options: readonly unknown[]; value: unknown; cb(index: number): void }
  'show.plcEditor': { program: unknown; dialect: string; cb(program: unknown): void }
  'show.plcLibrary': {
    dialect: string
    sprites: unknown
    cb(program: unknown): void
    onNewProgram?(): void
    onViewCurrentProgram?(): void
  }
  'show.plcLadderLive': Record<string, unknown>
  'plc:scanTrace': Record<string, unknown>
  'plc:programUpdated': Record<string, unknown>
  /** Without a value the user has changed nothing. */
  'show.vfdMenu': { value: unknown; cb(value?: unknown): void }
  'show.acs510Terminals': Omit<DrivePanelRequest, 'cb'>
}

export type DialogHost = <Type extends keyof DialogRequests>(type: Type, request: DialogRequests[Type]) => void

/** A device whose running program the page can watch. */
export interface LadderLive {
  /** The page has closed its view of the program. */
  closeLadderLive(payload: Record<string, unknown>): void
  /** Sends the last traced scan once more. */
  requestTrace(payload: Record<string, unknown>): void
}
