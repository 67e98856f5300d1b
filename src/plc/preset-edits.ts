// Edits of what timers and counters count to.
import { updateActionById } from './action-edits.ts'
import { presetRange } from './dialect-queries.ts'
import { clampInt, toPresetOperand } from './operands.ts'
import { effectiveTimeBase, isDelayTimer, timerPresetOperand } from './timers-counters.ts'
import type { Dialect, LadderAction, PlcProgramDocument } from './types.ts'

const COUNTERS = new Set(['ctu', 'ctd', 'ctud'])

const timerBase = (dialect: Dialect, action: LadderAction) =>
  effectiveTimeBase(action.timer, action.type, dialect, action.timeBaseMs)

function withPreset(action: LadderAction, value: number): LadderAction {
  const { presetMs: _, ...rest } = action
  return { ...rest, preset: { kind: 'const', value } }
}

/** A preset as it was typed, in time bases for timers, kept within what the device can count. */
export function withTypedPreset(dialect: Dialect, action: LadderAction, value: number): LadderAction {
  const { min, max } = presetRange(dialect, action)
  return withPreset(action, clampInt(value, min, max))
}

/** A preset by so many ms (timers) or by one in the direction of `delta` (counters). Presets in a device stay. */
export const stepActionPreset = (document: PlcProgramDocument, rungId: string, actionId: string, delta: number) =>
  updateActionById(document, rungId, actionId, (action) => {
    const { dialect } = document
    if (isDelayTimer(action.type)) {
      const base = timerBase(dialect, action)
      const preset = timerPresetOperand(action, base)
      return preset.kind === 'const'
        ? withTypedPreset(dialect, action, preset.value + Math.round(delta / base))
        : action
    }
    const preset = toPresetOperand(action.preset)
    if (!COUNTERS.has(action.type) || preset.kind !== 'const') return action
    return withTypedPreset(dialect, action, preset.value + (delta < 0 ? -1 : 1))
  })
