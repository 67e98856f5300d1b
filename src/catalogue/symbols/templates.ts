/** Ready-made circuits that a new drawing can begin with. */
export const SchemaTemplateList = [
  {
    id: 'contactor-demo',
    title: '接触器联动演示',
    desc: '合上 SB1，KM 的线圈吸合，它的常开触点跟着闭合，灯就亮了。',
  },
  { id: 'self-hold', title: '自锁回路', desc: '按 SB2 起动，松手后 KM 自己的常开触点保持通电，按 SB1 停止。' },
  {
    id: 'fr-protect',
    title: 'FR 保护回路',
    desc: '放置 SB、FR 常闭触点、KM 线圈与热继电器，点击热继电器模拟过载，KM 随即断电。',
  },
  {
    id: 'interlock',
    title: '双接触器互锁',
    desc: '两个接触器的常闭触点串在对方的线圈回路里，KM1 与 KM2 不会同时吸合。',
  },
] as const

/**
 * A union of the ids above, which the const assertion keeps as literal texts. Adding or removing a
 * template changes this type with it; without the assertion it would be plain string.
 */
export type TemplateId = (typeof SchemaTemplateList)[number]['id']
