/**
 * Turns a fault or alarm code into a short text in English or Chinese. The exact code is tried
 * first, then its first letter, then the general fault text, so an answer comes back even for an
 * unlisted code.
 */
type Text = readonly [english: string, chinese: string]

/** Faults that the real drive tells under another number. */
export const REAL_CODES: Readonly<Record<string, string>> = { F0006: 'F0022' }

/**
 * F0006 stands under its own number; F0022 has no entry and would read DRIVE FAULT.
 */
const CODES: Readonly<Record<string, Text>> = {
  F0001: ['OVERCURRENT', '输出过流'],
  F0002: ['DC OVERVOLT', '直流过压'],
  F0006: ['SUPPLY PHASE', '输入电源缺相'],
  F0007: ['AI1 LOSS', 'AI1 信号丢失'],
  F0008: ['AI2 LOSS', 'AI2 信号丢失'],
  F0009: ['MOTOR TEMP', '电机过温'],
  F0012: ['MOTOR STALL', '电机堵转'],
  F0014: ['EXTERNAL FLT 1', '外部故障1'],
  F0015: ['EXTERNAL FLT 2', '外部故障2'],
  F0038: ['USER LOAD CURVE', '用户负载曲线故障'],
  F1001: ['PAR PFC REF NEG', 'PFC 最小频率参数错误'],
  F1012: ['PAR PFC IO 1', 'PFC 继电器配置不足'],
  F1016: ['PAR USER LOAD C', '用户负载曲线参数错误'],
  A2006: ['AI1 LOSS', 'AI1 信号丢失'],
  A2007: ['AI2 LOSS', 'AI2 信号丢失'],
  A2010: ['MOT OVERTEMP', '电机温度过高'],
  A2012: ['MOTOR STALL', '电机处于堵转区'],
  A2013: ['AUTORESET', '自动复位'],
  A2018: ['PID SLEEP', 'PID 睡眠'],
  A2023: ['EMERGENCY STOP', '急停已激活'],
  A2027: ['USER LOAD CURVE', '用户负载曲线'],
}
/**
 * Fallback by first letter: A2099 reads DRIVE ALARM. Keep F, the last resort for other letters.
 */
const OTHER: Readonly<Record<string, Text>> = {
  F: ['DRIVE FAULT', '变频器故障'],
  A: ['DRIVE ALARM', '变频器报警'],
}

/** What a fault or an alarm means, in a few words. */
export const describeCode = (code: string, english: boolean): string =>
  (CODES[code] ?? OTHER[code.charAt(0)] ?? OTHER.F!)[english ? 0 : 1]
