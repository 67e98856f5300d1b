/** Ready-made circuits that a new drawing can begin with. */
export const SchemaTemplateList = [
  {
    id: 'contactor-demo',
    title: '接触器联动演示',
    desc: '自动放置 KM 线圈与一组常开触点，便于观察线圈吸合后的联动。',
  },
  { id: 'self-hold', title: '自锁回路', desc: '放置 SB 与 KM 自锁常开触点的并联回路，适合验证固定点迭代。' },
  {
    id: 'fr-protect',
    title: 'FR 保护回路',
    desc: '放置 SB、FR 常闭、KM 线圈与 FR 控制符号，验证过载保护联动。',
  },
  { id: 'interlock', title: '双接触器互锁', desc: '放置 KM1/KM2 双线圈与互锁常闭触点，验证不同设备不会串组。' },
] as const

export type TemplateId = (typeof SchemaTemplateList)[number]['id']
