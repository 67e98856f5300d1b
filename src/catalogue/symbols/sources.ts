import type { PowerKind, SymbolPin, SymbolRecord } from './record.ts'

/** The earth source is a picture that hangs from its pin; all others are letters above theirs. */
export const EARTH_SOURCE_PIN: SymbolPin = { x: 28, y: 2 }

/** The supplies that a source can feed, in the order of the picker. */
export const SUPPLIES: readonly { power: PowerKind; desc: string; preview: string }[] = [
  { power: 'L', desc: '单相火线电源节点', preview: 'l-0' },
  { power: 'N', desc: '单相零线电源节点', preview: 'n-0' },
  { power: 'L1', desc: '三相电源 L1', preview: 'l1-0' },
  { power: 'L2', desc: '三相电源 L2', preview: 'l2-0' },
  { power: 'L3', desc: '三相电源 L3', preview: 'l3-0' },
  { power: 'PE', desc: '保护接地 PE', preview: 'pe-0' },
]

const source = { role: 'origin', width: 56, height: 56, pins: [{ x: 28, y: 42 }] } as const

export const SOURCES = {
  /** The picker offers it once for each supply. */
  power: { ...source, name: '电源' },
  pe_point: {
    ...source,
    name: 'PE',
    picker: { title: 'PE点', desc: '点状保护接地 PE 电源节点，逻辑与图片版 PE 一致', preview: 'pe-point-0' },
  },
} satisfies Record<string, SymbolRecord>
