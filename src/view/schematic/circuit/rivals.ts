import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'

/**
 * Two contactors that lock each other out and are called at the same moment would pull in and drop out together for
 * ever. In reality one of them is a hair faster. So a circuit that doesn't settle is run again from its beginning, and
 * devices that were seen to swing move one at a time: the first by their tags wins, wherever they stand on the sheet.
 */
export type Rivals = ReadonlySet<string>

export const NO_RIVALS: Rivals = new Set()

const MOST_PASSES = 60

/** How long the second run may take. Where nobody swings, a long row of relays is still on its way. */
export const secondLimit = ({ size }: Rivals) => (size > 0 ? Math.min(MOST_PASSES, 12 + 4 * size) : MOST_PASSES)

/** Those whose coils have changed more than once. */
export function findRivals(swings: readonly string[]): Rivals {
  const seen = new Set<string>()
  return new Set(swings.filter((id) => seen.has(id) || !seen.add(id)))
}

const byTag = new Intl.Collator('en', { numeric: true })

/** Lets devices answer to their coils; of rivals only the first that has something to do. Says whether any moved. */
export function answerInTurn<Device>(
  devices: Iterable<Device>,
  recordOf: (device: Device) => Pick<DeviceRecord, 'deviceId' | 'tagName'>,
  rivals: Rivals,
  answer: (device: Device) => boolean,
): boolean {
  const isRival = (device: Device) => rivals.has(recordOf(device).deviceId)
  let moved = false
  const waiting: Device[] = []
  for (const device of devices)
    if (isRival(device)) waiting.push(device)
    else if (answer(device)) moved = true
  waiting.sort((a, b) => byTag.compare(recordOf(a).tagName, recordOf(b).tagName))
  return waiting.some(answer) || moved
}
