import type { ContactKey } from '#plc/condition-edits.ts'

/** One thing to choose. Those with a group are listed under its name. */
export interface Choice {
  key: string
  title: string
  desc: string
  group?: string
  /** Lines on a field of 48 by 24. */
  drawing?: string
}

const CONTACT = 'M2 12h14M16 4v16M32 4v16M32 12h14'

export const INPUTS: readonly (Choice & { key: ContactKey })[] = [
  { key: 'no', title: '常开', desc: '常开触点', drawing: CONTACT },
  { key: 'nc', title: '常闭', desc: '常闭触点', drawing: `${CONTACT}M18 19L30 5` },
  { key: 'rising', title: '上升沿', desc: '上升沿触点', drawing: `${CONTACT}M24 18V6M21 9l3-3 3 3` },
  { key: 'falling', title: '下降沿', desc: '下降沿触点', drawing: `${CONTACT}M24 6v12M21 15l3 3 3-3` },
  { key: 'rlo-not', title: '取反指令', desc: '取反指令', drawing: 'M2 12h44M18 20L30 4' },
  {
    key: 'compare',
    title: '比较触点',
    desc: '插入 [> S1 S2] 形式',
    drawing: 'M2 12h8M14 4h-4v16h4M34 4h4v16h-4M38 12h8M20 8l7 4-7 4',
  },
]

/** In the order in which each group first appears; without any group there is one, and it has no name. */
export function grouped<Item extends { group?: string }>(items: readonly Item[]): [name: string, items: Item[]][] {
  const others = items.some(({ group }) => group) ? '其他' : ''
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const name = item.group || others
    groups.set(name, [...(groups.get(name) ?? []), item])
  }
  return [...groups]
}
