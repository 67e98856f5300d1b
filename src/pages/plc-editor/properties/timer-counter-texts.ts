// What the property sheet says about a timer or counter.
import { counterRuleNote } from '#plc/counter-notes.ts'
import { siemensPinInputLabel } from '#plc/dialect-queries.ts'
import { plainFormat } from '#plc/display.ts'
import { getInstructionMnemonic, getPinInputNames, hasPinInputs } from '#plc/instructions/index.ts'
import { toPresetOperand } from '#plc/operands.ts'
import {
  counterBand,
  counterDirectionRelay,
  effectiveTimeBase,
  FX_TIMER_BANDS,
  siemensTimerBand,
  siemensTimerBandText,
  timerNumber,
  timerPresetOperand,
} from '#plc/timers-counters.ts'
import type { Dialect, LadderAction } from '#plc/types.ts'

/**
 * The base depends on the address as well as the type and dialect, so changing the timer's address
 * can change what its count means in milliseconds.
 */
export const baseOf = (dialect: Dialect, { timer, type, timeBaseMs }: LadderAction) =>
  effectiveTimeBase(timer, type, dialect, timeBaseMs)

/**
 * A constant preset is a count of time bases, not milliseconds. A count of 50 on a 100 ms base
 * reads K50 for FX, 'PT 50 (5000ms)' for Siemens and '5000ms' otherwise. A preset taken from an
 * address has no known time and is shown as that address.
 */
export function timerPresetText(dialect: Dialect, action: LadderAction): string {
  const base = baseOf(dialect, action)
  const preset = timerPresetOperand(action, base)
  if (preset.kind !== 'const') return plainFormat(dialect).formatOperand(preset)
  const { value } = preset
  if (dialect === 'fx') return `K${value}`
  return dialect === 'siemens' ? `PT ${value} (${value * base}ms)` : `${value * base}ms`
}

export function counterPresetText(dialect: Dialect, action: LadderAction): string {
  const preset = plainFormat(dialect).formatOperand(toPresetOperand(action.preset))
  return dialect === 'fx' ? preset : `PV=${preset}`
}

export function timerHint(dialect: Dialect, { timer, type }: LadderAction): string {
  const mnemonic = getInstructionMnemonic(dialect, type)
  if (dialect === 'siemens') {
    // No band means the address does not suit this timer type, and the hint then lists the bands
    // that do.
    const band = siemensTimerBand(timer, type)
    const bands = siemensTimerBandText(type)
    return band
      ? `${mnemonic} 定时器号段：${bands} · 当前 ${timer} · ${band.baseMs}ms 分辨率`
      : `${mnemonic} 定时器仅支持 ${bands}`
  }
  // ?? and not ||, because T0 has the number 0 and must still be looked up.
  const number = timerNumber(timer) ?? -1
  const band = FX_TIMER_BANDS.find(({ first, last }) => number >= first && number <= last)
  return band ? `编号：T${band.first}-T${band.last} · ${band.note}` : '输入 T 编号，当前未命中 FX3U 时间基数规则'
}

export const counterHint = (dialect: Dialect, { counter }: LadderAction) =>
  dialect === 'fx' ? counterRuleNote(counter) : ''

export function counterPresetHint(dialect: Dialect, { type, counter }: LadderAction): string {
  // Unlike the direction row, which is for FX alone, this asks for a relay in every dialect but
  // Siemens. It has to come before the dialect test below: otherwise C200 on 'inovance-h' would be
  // called a 16-bit counter.
  const relay = dialect === 'siemens' ? null : counterDirectionRelay(counter)
  if (relay) return `32 位增减计数器：OFF 为增计数，ON 为减计数；方向位 M${relay}`
  if (dialect !== 'fx')
    return type === 'ctud' ? '16 位增减计数器（CV: -32768 ~ 32767）' : '16 位计数器（CV: 0 ~ 32767）'
  // Only FX gets this far, and only with a counter that has no direction relay. An address outside
  // the bands gets no hint.
  const band = counterBand(counter)
  if (!band) return ''
  return band.bits === 16 ? '16 位增计数器：到值后停止计数' : '32 位增减计数器'
}

/** Side inputs are drawn in the ladder, not entered here. */
export function pinInputHint(dialect: Dialect, { type }: LadderAction): string {
  // The empty string tells actionRows to add no row at all.
  if (!hasPinInputs(type, dialect)) return ''
  const pins = getPinInputNames(type).join(' / ')
  return `${siemensPinInputLabel(type)}：由副分支驱动（在主梯级图中编辑 ${pins} 引脚的左侧触点）`
}
