import { COILS } from './coils.ts'
import { CONTACTS } from './contacts.ts'
import { CONVERTERS } from './converters.ts'
import { LOADS } from './loads.ts'
import { MARKS } from './marks.ts'
import { METERS } from './meters.ts'
import { PROTECTION } from './protection.ts'
import type { SymbolRecord } from './record.ts'
import { SOURCES } from './sources.ts'
import { SWITCHES } from './switches.ts'

/** The groups of the picker, each with its kinds in their order. */
export const SYMBOL_GROUPS = [
  { key: 'switch_symbol', title: '开关符号', symbols: SWITCHES },
  { key: 'contact_symbol', title: '触点符号', symbols: CONTACTS },
  { key: 'protection', title: '保护元件', symbols: PROTECTION },
  { key: 'coil', title: '线圈', symbols: COILS },
  { key: 'load', title: '负载', symbols: LOADS },
  { key: 'signal_measure', title: '信号测量', symbols: METERS },
  { key: 'transformer', title: '电源转换', symbols: CONVERTERS },
  { key: 'power', title: '电源', symbols: SOURCES },
  { key: 'other', title: '其他', symbols: MARKS },
] as const

const ALL = {
  ...SWITCHES,
  ...CONTACTS,
  ...PROTECTION,
  ...COILS,
  ...LOADS,
  ...METERS,
  ...CONVERTERS,
  ...SOURCES,
  ...MARKS,
}

export type SymbolType = keyof typeof ALL

/** Every kind of symbol by the type that stored scenes carry. */
export const SYMBOLS: Readonly<Record<SymbolType, SymbolRecord>> = ALL

/** A coil whose symbol keeps how long it waits. */
export function isTimerCoil({ symbolType }: { symbolType: SymbolType }): boolean {
  const { role, deviceType } = SYMBOLS[symbolType]
  return role === 'coil' && (deviceType === 'timer' || deviceType === 'off_delay_timer')
}

export const isSymbolType = (type: unknown): type is SymbolType => typeof type === 'string' && Object.hasOwn(ALL, type)
