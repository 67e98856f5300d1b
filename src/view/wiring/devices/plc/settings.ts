import type { PlcEngineProgram } from '#plc/types.ts'
import { storedNumber } from '#view/wiring/devices/stored.ts'
import type { PlcModel } from './models.ts'

const USUAL_SCAN_MS = 20
const LONGEST_SCAN_MS = 1000

/** What a work keeps of a PLC; fields that this app doesn't know stay as they are. */
export interface PlcSettings {
  title: string
  model: string
  scanMs: number
  /** Its switch stands at RUN. */
  autoStart: boolean
  powerOnReset: boolean
  program?: PlcEngineProgram
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const scanTime = (stored: unknown) =>
  Math.min(LONGEST_SCAN_MS, Math.max(1, storedNumber(Number(stored) || USUAL_SCAN_MS, USUAL_SCAN_MS, 0)))

export function readSettings(stored: unknown, { model, title }: PlcModel): PlcSettings {
  const { program, ...known } = isRecord(stored) ? stored : {}
  return {
    ...known,
    title: typeof known.title === 'string' && known.title ? known.title : title,
    model,
    scanMs: scanTime(known.scanMs),
    autoStart: known.autoStart !== false,
    powerOnReset: known.powerOnReset === true,
    // The kernel is the judge of what is in it.
    ...(isRecord(program) && { program: program as unknown as PlcEngineProgram }),
  }
}
