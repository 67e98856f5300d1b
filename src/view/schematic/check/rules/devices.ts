import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { ContactCondition, DeviceType, SymbolRole } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Finding, Rule } from '#view/schematic/check/finding.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { DEVICE_TYPES, SchemaTagInfer } from '#view/schematic/model/tags.ts'
import { displayTagOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Tags are compared without spaces and case. */
const tagOf = ({ tagName, displayTag }: DeviceRecord) => (tagName || displayTag || '').toUpperCase().replace(/\s/g, '')

function groupBy<Item>(items: readonly Item[], keyOf: (item: Item) => string | undefined): Item[][] {
  const groups = new Map<string, Item[]>()
  for (const item of items) {
    const key = keyOf(item)
    if (key !== undefined) groups.set(key, [...(groups.get(key) ?? []), item])
  }
  return [...groups.values()]
}

const DELAYS = { timer: '通电延时', off_delay_timer: '断电延时' } satisfies { [Type in DeviceType]?: string }
const isDelay = (type: DeviceType): type is keyof typeof DELAYS => type in DELAYS

/** Of devices with one tag: whether they are timers with either delay. */
const areDelaysMixed = (group: readonly DeviceRecord[]) =>
  Object.keys(DELAYS).every((type) => group.some(({ deviceType }) => deviceType === type))

/** The coil says which delay was meant; two coils are two timers. */
function wayOutOfMix(context: CheckContext, group: readonly DeviceRecord[]): string {
  const hasCoil = (device: DeviceRecord) =>
    context.membersOf(device.deviceId).some(({ symbolRole }) => symbolRole === 'coil')
  const [coil, another] = group
    .filter(hasCoil)
    .flatMap(({ deviceType }) => (isDelay(deviceType) ? DELAYS[deviceType] : []))
  if (another) return '把其中一组线圈和触点改成新的 KT 编号。'
  return coil ? `线圈是${coil}型：把另一种延时触点换成${coil}触点。` : '只保留一种延时触点，并添加同一类型的延时线圈。'
}

/** One tag on devices of several kinds: a contact can't tell which of them it follows. */
export const checkDeviceTagConflicts: Rule = function* (context) {
  for (const group of groupBy(context.devices, tagOf)) {
    const types = new Set(group.map(({ deviceType }) => deviceType))
    if (types.size < 2) continue
    const mixesDelays = areDelaysMixed(group)
    const related = {
      relatedDeviceIds: group.map(({ deviceId }) => deviceId),
      relatedSymbolIds: group.flatMap((device) => context.membersOf(device.deviceId).map(({ id }) => id)),
    }
    for (const device of mixesDelays ? group.filter(({ deviceType }) => isDelay(deviceType)) : group)
      yield {
        severity: 'warning',
        category: '设备关联',
        title: `${tagOf(device)} ${mixesDelays ? '延时类型混用' : '存在跨类型重名'}`,
        detail: mixesDelays
          ? '同一编号同时用于通电延时继电器和断电延时继电器，而一个时间继电器只有一种延时。'
          : '同一编号同时被不同设备类型使用，后续通用触点推断会变得含糊。',
        suggestedAction: mixesDelays
          ? wayOutOfMix(context, group)
          : '修改其中一组设备编号，避免同一编号跨设备类型复用。',
        deviceId: device.deviceId,
        symbolId: device.members[0],
        ...related,
      }
  }
}

const tellApart = (tag: string) => {
  const prefix = /^[A-Z]*/.exec(tag)![0]
  return `不是同一个设备时，用字母或数字区分，例如 ${prefix}1、${prefix}2，文字说明写在后面，触点的编号也一起改。`
}

/** Parts that were meant as several devices and move as one: a copied coil that kept its tag, tags that differ in words only. */
export const checkSharedTags: Rule = function* (context) {
  for (const device of context.devices) {
    // A valve may have a coil for each way, and moves no contacts.
    if (device.deviceType === 'solenoid_valve') continue
    const tag = tagOf(device)
    const members = context.membersOf(device.deviceId)
    const coils = members.filter(({ symbolRole }) => symbolRole === 'coil')
    const parts = coils.length > 0 ? coils : members.filter(({ symbolRole }) => symbolRole === 'switch')
    const names = [...new Set(parts.map(displayTagOf))]
    // Behind a number words only explain: the parts of one button may have their own.
    const differInWords = names.length > 1 && !/\d/.test(tag)
    if (coils.length < 2 && !differInWords) continue
    const together = names.length > 1 ? `${names.join('、')} 都算作 ${tag}。` : ''
    yield {
      severity: 'warning',
      category: '设备关联',
      title: coils.length > 0 ? `${tag} 有 ${coils.length} 个线圈` : `${tag} 编号没有区分`,
      detail:
        together +
        (coils.length > 0
          ? `一个设备只有一个线圈：现在其中任何一个得电，${tag} 的全部触点都会动作。`
          : '操作其中一个，其他的会一起动作。'),
      suggestedAction: differInWords
        ? tellApart(tag)
        : '是不同的设备时，把其中一个线圈和它的触点改成新的编号；多余的线圈请删除。',
      deviceId: device.deviceId,
      symbolId: parts.at(-1)!.id,
      relatedSymbolIds: parts.map(({ id }) => id),
    }
  }
}

const WITH_COILS: readonly DeviceType[] = ['contactor', 'relay', 'timer', 'off_delay_timer']
/** With one of these it is sure what a device is: timed contacts can follow nothing but a timer. */
const CERTAIN: readonly SymbolRole[] = ['coil', 'time_delay_no', 'time_delay_nc']
/** Of several contacts the one that says most. */
const CONTACT_ROLES: readonly SymbolRole[] = ['main', 'no', 'nc']

/** A contact KA1 beside a coil KM1 was most likely meant to follow it. */
export const checkDeviceTypeMismatch: Rule = function* (context) {
  const numbered = context.devices.filter(({ deviceType }) => WITH_COILS.includes(deviceType))
  for (const group of groupBy(numbered, (device) => /^[A-Z]+(\d+)$/.exec(tagOf(device))?.[1])) {
    const members = new Map(group.map((device) => [device, context.membersOf(device.deviceId)]))
    const find = (device: DeviceRecord, role: SymbolRole) =>
      members.get(device)!.find(({ symbolRole }) => symbolRole === role)
    for (const device of group) {
      const contact = CONTACT_ROLES.map((role) => find(device, role)).find((symbol) => symbol !== undefined)
      if (!contact || CERTAIN.some((role) => find(device, role))) continue
      const partner = group.find(
        (other) =>
          find(other, 'coil') &&
          other.deviceType !== device.deviceType &&
          // A main contact is part of a contactor: a timer's coil can't have been meant.
          (contact.symbolRole !== 'main' || other.deviceType === 'relay'),
      )
      if (partner) yield mismatch(device, partner, contact, members)
    }
  }
}

function mismatch(
  device: DeviceRecord,
  partner: DeviceRecord,
  contact: SchemaSymbol,
  members: ReadonlyMap<DeviceRecord, SchemaSymbol[]>,
): Finding {
  const [tag, wanted] = [tagOf(device), tagOf(partner)]
  const [own, other] = [DEVICE_TYPES[device.deviceType].label, DEVICE_TYPES[partner.deviceType].label]
  const { deviceId, deviceType } = partner
  const canBind = contact.symbolRole !== 'main'
  const contacts = canBind ? members.get(device)! : []
  return {
    severity: 'warning',
    category: '设备关联',
    title: `${tag} 与 ${wanted} 编号相同但类型不同`,
    detail: `图中已有 ${wanted} ${other}线圈，但当前触点归属为 ${tag}（${own}）。如果它应随 ${wanted} 动作，当前不会联动。`,
    suggestedAction: canBind
      ? `将${contacts.length > 1 ? ` ${tag} 的所有` : '该'}触点编号改为 ${wanted}，或确认 ${tag} 是独立设备并补上对应线圈。`
      : `主触头属于接触器：将线圈 ${wanted} 的编号改为 ${tag}，或给 ${tag} 补上线圈。`,
    deviceId: device.deviceId,
    symbolId: contact.id,
    relatedDeviceIds: [device.deviceId, deviceId],
    relatedSymbolIds: [device, partner].flatMap((one) => members.get(one)!.map(({ id }) => id)),
    ...(canBind && {
      actions: [
        {
          type: 'bind_to_device',
          label: `绑定到 ${wanted}`,
          symbolId: contact.id,
          contactIds: contacts.map(({ id }) => id),
          deviceId,
          tagName: wanted,
          deviceType,
        },
      ],
    }),
  }
}

/** Which parts of a device are drawn. */
interface Parts {
  coil: boolean
  main: boolean
  contacts: boolean
  delayed: boolean
  body: boolean
  protective: boolean
  /** Of any device: else the sheet shows a control circuit alone. */
  anyMain: boolean
}

interface Gap {
  holds(parts: Parts): boolean
  severity(parts: Parts): Finding['severity']
  title: string
  detail: string
  suggestedAction: string
}

const always = (severity: Finding['severity']) => () => severity
/** With its coil drawn a device is on its way; without one something is wrong. */
const byCoil = ({ coil }: Parts) => (coil ? 'info' : 'warning')
/** What belongs to the main circuit may stand on another sheet together with that. */
const byMain = ({ anyMain }: Parts) => (anyMain ? 'warning' : 'info')

const timerGaps = (kind: string, contact: string): readonly Gap[] => [
  {
    holds: ({ coil }) => !coil,
    severity: always('warning'),
    title: `缺少${kind}线圈`,
    detail: `${kind}当前只有触点，没有找到对应线圈。`,
    suggestedAction: `添加${kind}线圈并使用编号 {tag}。`,
  },
  {
    holds: ({ delayed }) => !delayed,
    severity: byCoil,
    title: `缺少${contact}`,
    detail: `${kind}已经存在，但还没有关联对应的${contact}。普通触点可以联动，但不能表达延时动作。`,
    suggestedAction: `添加${contact}并使用编号 {tag}。`,
  },
  {
    holds: ({ coil, delayed, contacts }) => coil && !delayed && !contacts,
    severity: always('info'),
    title: `只有${kind}线圈`,
    detail: `${kind}已创建线圈，但还没有关联延时触点或普通触点。`,
    suggestedAction: '继续添加 {tag} 的延时触点或普通触点。',
  },
]

const GAPS: Partial<Record<DeviceType, readonly Gap[]>> = {
  contactor: [
    {
      holds: ({ coil }) => !coil,
      severity: always('warning'),
      title: '缺少线圈',
      detail: '接触器当前只有触点或主触头，没有找到对应线圈。',
      suggestedAction: '添加线圈并使用编号 {tag}，或把这些触点改绑到已有线圈设备。',
    },
    {
      // Contacts whose coil has become a relay's have nothing to do with main contacts any more.
      holds: ({ coil, main }) => coil && !main,
      severity: byMain,
      title: '缺少主触头',
      detail: 'KM 接触器通常需要关联主触头；如果这里只需要控制辅助触点，建议改用 KA 中间继电器编号。',
      suggestedAction: '添加 {tag} 主触头；若只是中间继电器用途，请改为 KA 编号。',
    },
    {
      holds: ({ coil, contacts, main }) => coil && !contacts && !main,
      severity: always('info'),
      title: '只有线圈',
      detail: '接触器已创建线圈，但还没有关联的辅助触点或主触头。',
      suggestedAction: '继续添加 {tag} 主触头或辅助触点。',
    },
  ],
  relay: [
    {
      holds: ({ coil }) => !coil,
      severity: always('warning'),
      title: '缺少线圈',
      detail: '中间继电器当前只有触点，没有找到对应线圈。',
      suggestedAction: '添加线圈并使用编号 {tag}，或把触点改为已有 KA 线圈编号。',
    },
    {
      holds: ({ contacts }) => !contacts,
      severity: byCoil,
      title: '缺少继电器触点',
      detail: '中间继电器不要求主触头，但应至少关联一个常开或常闭触点。',
      suggestedAction: '添加常开或常闭触点，并使用编号 {tag}。',
    },
  ],
  timer: timerGaps('通电延时继电器', '通电延时触点'),
  off_delay_timer: timerGaps('断电延时继电器', '断电延时触点'),
  overload: [
    {
      holds: ({ body }) => !body,
      severity: byMain,
      title: '缺少 FR 本体',
      detail: '热继电器只有触点，没有 FR 控制符号。',
      suggestedAction: '添加热继电器 FR 本体并使用编号 {tag}。',
    },
    {
      holds: ({ protective }) => !protective,
      severity: ({ body }) => (body ? 'info' : 'warning'),
      title: '缺少保护触点',
      detail: '热继电器已经存在本体，但还没有关联的专用常开/常闭保护触点。',
      suggestedAction: '添加 FR 专用常闭或常开触点，并使用编号 {tag}。',
    },
  ],
}

const TRIPPED: readonly (ContactCondition | undefined)[] = ['device.frNoClosed', 'device.frNcClosed']
const isProtective = (symbol: SchemaSymbol) =>
  SYMBOLS[symbol.symbolType].contacts?.some(({ when }) => TRIPPED.includes(when)) ?? false

/** Devices of which the coil, the contacts or the body are drawn nowhere. */
export const checkDeviceCompleteness: Rule = function* (context) {
  const mixed = new Set(groupBy(context.devices, tagOf).filter(areDelaysMixed).flat())
  const anyMain = context.symbols.some(({ symbolRole }) => symbolRole === 'main')
  for (const device of context.devices) {
    // What such a timer lacks stands on the other one of its tag.
    if (mixed.has(device) && isDelay(device.deviceType)) continue
    const members = context.membersOf(device.deviceId)
    const has = (...roles: SymbolRole[]) => members.some(({ symbolRole }) => roles.includes(symbolRole!))
    const parts: Parts = {
      coil: has('coil'),
      main: has('main'),
      contacts: has('no', 'nc'),
      delayed: has('time_delay_no', 'time_delay_nc'),
      body: has('fr_control'),
      protective: members.some(isProtective),
      anyMain,
    }
    const tag = tagOf(device)
    // A coil YB1 is that of a brake: it has no contacts to lack.
    if (parts.coil && device.deviceType === 'contactor' && !SchemaTagInfer(tag)) continue
    for (const { holds, severity, title, detail, suggestedAction } of GAPS[device.deviceType] ?? [])
      if (holds(parts))
        yield {
          severity: severity(parts),
          category: '设备完整性',
          title: `${tag} ${title}`,
          detail,
          suggestedAction: suggestedAction.replace('{tag}', tag),
          deviceId: device.deviceId,
          symbolId: members[0]?.id,
        }
  }
}
