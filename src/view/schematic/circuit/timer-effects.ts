/*
 * Compares each timer before and after a solve and lists what its countdown has to do. `before`
 * must hold every timer among the devices; other device types are skipped. The rows of a table are
 * tested independently, so one timer can yield several effects, in row order.
 */
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { isTimer } from '#view/schematic/model/device-state.ts'
import type { SolvedDevice, TimerActions } from './device-updates.ts'

/** What the countdown of a timer's coil has to do after a solve. */
export interface TimerEffect {
  type: `${TimerKind}_${TimerEffect['action']}`
  action: 'start' | 'complete' | 'reset'
  deviceId: string
  deviceType: DeviceType
  timerKind: TimerKind
  reason: string | null
  /** The circuit must be solved once more when the effect has been applied. */
  requiresDeferredRun: boolean
}

export type TimerKind = 'on_delay' | 'off_delay'

type Row = [holds: boolean, action: TimerEffect['action'], reason: string, requiresDeferredRun?: boolean]

export function collectTimerEffects(
  devices: Iterable<SolvedDevice>,
  before: ReadonlyMap<string, SolvedDevice['state']>,
  actions: TimerActions,
): TimerEffect[] {
  const effects: TimerEffect[] = []
  for (const { record, state } of devices) {
    const { deviceId, deviceType } = record
    if (!isTimer(deviceType)) continue
    const { coilEnergized: wasOn, delayedEnergized: wasDelayed } = before.get(deviceId)!
    const { coilEnergized: isOn, delayedEnergized: isDelayed } = state
    const action = actions.get(deviceId)
    // If the coil drops while the delayed state still stands, both reset rows hold and each asks
    // for another solve. If the coil is on but the delayed state was lost, it went off and on
    // within one solve, and the count starts again.
    const onDelay: Row[] = [
      [!wasOn && isOn && !isDelayed, 'start', 'coil_energized'],
      [wasDelayed && !isDelayed && isOn, 'start', 'compressed_reenergized'],
      [action === true, 'complete', 'timer_elapsed', !isOn && isDelayed],
      [(wasOn || wasDelayed) && !isOn, 'reset', 'coil_released', isDelayed],
      [!isOn && isDelayed, 'reset', 'released_after_elapsed', true],
    ]
    // Mirrors the table above: the count starts when the coil drops and completes on `false`. No
    // row asks for another solve.
    const offDelay: Row[] = [
      [wasOn && !isOn && isDelayed, 'start', 'coil_released'],
      [!wasDelayed && !isOn && isDelayed, 'start', 'compressed_release_hold'],
      [!wasOn && isOn, 'reset', 'coil_energized'],
      [action === false, 'complete', 'timer_elapsed'],
    ]
    const timerKind = deviceType === 'timer' ? 'on_delay' : 'off_delay'
    for (const [holds, does, reason, requiresDeferredRun = false] of deviceType === 'timer' ? onDelay : offDelay)
      if (holds)
        effects.push({
          type: `${timerKind}_${does}`,
          action: does,
          deviceId,
          deviceType,
          timerKind,
          reason,
          requiresDeferredRun,
        })
  }
  return effects
}
