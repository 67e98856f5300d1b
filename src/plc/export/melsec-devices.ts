// What the devices of an FX program are called in MELSEC's Structured Text. Timers and counters are three devices each,
// special relays and registers have areas of their own, and some timers don't exist there.
import { parseFxAddress } from '#plc/address.ts'
import { FIRST_SPECIAL } from '#plc/dialects.ts'
import { allActions } from '#plc/rungs.ts'
import { timerNumber } from '#plc/timers-counters.ts'
import type { DeviceRef, PlcProgramDocument } from '#plc/types.ts'
import { UnreadableOperand } from './text.ts'

const FIRST_LONG_COUNTER = 200
/** Timers that keep their time are devices of another kind. */
const RETENTIVE_TIMERS = { first: 246, last: 255 }
const RETENTIVE_TYPES = new Set(['tonr', 'tacr'])
const HELPED_TYPES = new Set(['tof', 'tpr'])

const PARTS = { contact: 'S', expiry: 'S', coil: 'C', value: 'N' } as const
export type DevicePart = keyof typeof PARTS

export class MelsecDevices {
  private readonly retentive = new Set<number>()
  private readonly timerBits = new Map<number, string>()

  /** `helperBit` gives a bit that the program doesn't use. */
  constructor(document: PlcProgramDocument, helperBit: () => string) {
    for (const { type, timer } of document.rungs.flatMap(allActions)) {
      const number = timerNumber(timer)
      if (number === undefined) continue
      const keepsTime = number >= RETENTIVE_TIMERS.first && number <= RETENTIVE_TIMERS.last
      if (RETENTIVE_TYPES.has(type) || (type === 'ton' && keepsTime)) this.retentive.add(number)
      if (HELPED_TYPES.has(type) && !this.timerBits.has(number)) this.timerBits.set(number, helperBit())
    }
  }

  /** The bit that stands for the contact of a timer which the target doesn't have. */
  timerBit(timer: unknown): string | undefined {
    const number = timerNumber(timer as string)
    return number === undefined ? undefined : this.timerBits.get(number)
  }

  name(address: unknown, part: DevicePart): string {
    const { area, index } = this.parse(address)
    switch (area) {
      case 'X':
      case 'Y':
        return area + index.toString(8)
      case 'B':
      case 'W':
        // The target numbers these two in hexadecimal.
        return area + index.toString(16).toUpperCase()
      case 'M':
      case 'D':
        return (index >= FIRST_SPECIAL ? 'S' : '') + area + index
      case 'T': {
        const bit = part === 'contact' && this.timerBits.get(index)
        return bit || `${this.retentive.has(index) ? 'ST' : 'T'}${PARTS[part]}${index}`
      }
      case 'C':
        return index < FIRST_LONG_COUNTER ? `C${PARTS[part]}${index}` : `LC${PARTS[part]}${index - FIRST_LONG_COUNTER}`
      default:
        return area + index
    }
  }

  private parse(address: unknown): DeviceRef {
    try {
      return parseFxAddress(address)
    } catch (error) {
      throw new UnreadableOperand((error as Error).message)
    }
  }
}

/** Whether a name is a word whose type can be written behind it (D0:D). */
export const isMelsecWord = (name: string) => /^(?:SD|[DRW])/.test(name)
