// What the number of an FX counter says about it, in words.
import { counterBand, counterDirectionRelay } from './timers-counters.ts'

/** "16位 · 一般用" */
export function counterShortNote(counter: string | undefined): string {
  const band = counterBand(counter)
  return band ? `${band.bits}位 · ${band.retain ? '停电保持' : '一般用'}` : '未命中 FX 计数器编号段'
}

export function counterRuleNote(counter: string | undefined): string {
  const band = counterBand(counter)
  if (!band) return '当前未命中 FX3U/FX3UC 计数器规则'
  const relay = counterDirectionRelay(counter)
  const more = band.kind === 'high-speed' ? ' · 当前工程未实现' : relay ? ` · 方向位 M${relay}` : ''
  return `编号段 C${band.first}-C${band.last} · ${band.note}${more}`
}
