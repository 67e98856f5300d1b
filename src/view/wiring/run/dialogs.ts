import type { DriveBrand } from '#drives/brands.ts'
import type { PlcEngineProgram } from '#plc/types.ts'
import type { ScanTrace } from '#plc-runtime/running-plc.ts'

/** Calls `push` with every new state until the answer is called. */
export type LiveStates = (push: (state: unknown) => void) => (() => void) | undefined

export interface DrivePanelRequest {
  value: unknown
  bindSync?: LiveStates
  /** Runs at every change that the user makes in the open panel. */
  cb(value: unknown): void
}

/** The program that a PLC on the panel runs. */
export interface LiveProgram {
  spriteId: string
  program?: PlcEngineProgram
}
export interface LiveScan extends ScanTrace {
  spriteId: string
}

type DriveRequests = { [Brand in DriveBrand as `show.${Brand}Panel`]: DrivePanelRequest }

/** Dialogs that devices ask the page for. What the user chooses comes back through the callbacks, as an edit. */
export interface DialogRequests extends DriveRequests {
  'show.picker': { options: readonly unknown[]; value: unknown; cb(index: number): void }
  /** The promise rejects with the reason when the PLC doesn't take the program. */
  'show.plcEditor': { program: unknown; dialect: string; cb(program: unknown): Promise<void> }
  'show.plcLibrary': {
    dialect: string
    sprites: unknown
    /** The name of the program inside, if there is one. */
    holds?: string
    cb(program: unknown): Promise<void>
    onNewProgram?(): void
    onViewCurrentProgram?(): void
  }
  'show.plcLadderLive': LiveProgram & { dialect: string }
  'plc:scanTrace': LiveScan
  'plc:programUpdated': LiveProgram
  'plc:gone': { spriteId: string }
  /** Without a value the user has changed nothing. */
  'show.vfdMenu': { value: unknown; cb(value?: unknown): void }
  'show.acs510Terminals': Omit<DrivePanelRequest, 'cb'>
}

export type DialogHost = <Type extends keyof DialogRequests>(type: Type, request: DialogRequests[Type]) => void

/** A device whose running program the page can watch. */
export interface LadderLive {
  /** The page has closed its view of the program. */
  closeLadderLive(): void
  /** Sends the last traced scan once more. */
  requestTrace(): void
}
