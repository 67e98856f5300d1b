import type { ContactCondition } from '#catalogue/symbols/record.ts'
import { type CheckContext, isMagnet } from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import { findLoadInSeries, isInStar } from '#view/schematic/check/series.ts'
import { findReachableSupplyPair, findSupplyPair, formatPowers, type Reach } from '#view/schematic/check/supply.ts'
import { liveKind } from '#view/schematic/circuit/loads.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import { isPhasePower } from '#view/schematic/model/powers.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { dependsOn } from './circular-coils.ts'
import { isCurrentRelay } from './current-transformers.ts'

/** Every coil needs a supply between its ends, at least in some position of the switches. */
export const checkCoils: Rule = function* (context) {
  for (const symbol of context.symbols) {
    if (symbol.symbolRole !== 'coil' || symbol.pinList.length < 2 || context.wiredPins(symbol).length === 0) continue
    if (isCurrentRelay(symbol, context)) continue
    const report = (
      title: string,
      detail: string,
      suggestedAction: string,
      severity: Finding['severity'] = 'warning',
    ) => about(symbol, '线圈检查', { severity, title, detail, suggestedAction })
    if ([0, 1].some((pin) => context.isOnEarth(symbol, pin))) {
      yield report(
        '线圈接入了 PE',
        '线圈控制回路不应将 PE 当作工作回路导体，请检查接线。',
        '将 PE 从线圈回路移除，线圈两端应接控制电源的相线与 N、L1/L2/L3 中任意两相，或 DC+ / DC-。',
        'error',
      )
      continue
    }
    if (context.conductorOf(symbol, 0) === context.conductorOf(symbol, 1)) {
      yield report(
        '线圈回路缺少可用电源',
        '线圈两端由导线直接相连，电流从导线通过：线圈得不到电压，永远不会吸合。',
        '拆除跨过线圈的导线，线圈两端分别接到控制电源的两极。',
      )
      continue
    }
    const [reachA, reachB] = [context.reachablePowers(symbol, 0), context.reachablePowers(symbol, 1)]
    const canPullIn = findReachableSupplyPair(reachA, reachB)
    const own = OWN_CONTACTS.find(
      ({ flags, isOpening }) =>
        dependsOn(symbol, symbol.deviceId, flags, context) &&
        (!isOpening || (canPullIn && isFedWhileOut(symbol, context))),
    )
    if (own) {
      yield report(own.title, own.detail, own.suggestedAction)
      continue
    }
    const [a, b] = [context.stablePowers(symbol, 0), context.stablePowers(symbol, 1)]
    if (!canPullIn) {
      const [mainsA, mainsB] = [reachA, reachB].map((reach) => reach.filter(context.isFromMains)) as [Reach[], Reach[]]
      if (findReachableSupplyPair(mainsA, mainsB, (one, other) => liveKind(one, other) !== null)) {
        yield report(
          '线圈接入了跨相电压',
          '线圈一端接 L，另一端接 L1/L2/L3 中的一相，没有识别为有效的任意两相组合。图中看不出 L 是哪一相：线圈可能没有电压，也可能承受线电压。',
          '若使用跨相线圈，请接入 L1/L2/L3 中任意两个不同相；否则将其中一端改接到 N。',
        )
        continue
      }
      if (isInStar(context, symbol)) continue
      // Of a magnet and the relay that watches its current the relay is told.
      const isWatching = (coil: SchemaSymbol) =>
        coil.symbolRole === 'coil' && isRelay(coil) && findLoadInSeries(context, coil) === symbol
      if (isMagnet(symbol) && context.symbols.some(isWatching)) continue
      const partner = findLoadInSeries(context, symbol)
      if (partner) {
        const name = displayNameOf(partner)
        if (isRelay(symbol) && (isMagnet(partner) || partner.symbolRole === 'motor')) {
          yield report(
            `线圈与 ${name} 串联`,
            `线圈得到的只是 ${name} 的电流，得不到额定电压：除电流继电器以外，不能可靠吸合。`,
            `不是电流继电器时，将线圈从 ${name} 的回路中取出，单独接到控制电源。`,
            'info',
          )
          continue
        }
        yield report(
          '线圈回路缺少可用电源',
          `线圈与 ${name} 串联，电压被 ${name} 分走：线圈得不到额定电压，不能可靠吸合。`,
          `将 ${name} 从线圈回路中取出，改为与线圈并联。`,
        )
        continue
      }
      const [a1, a2] = [reachA, reachB].map(
        (reach) => formatPowers(reach.map(({ power }) => power).filter(works)) || '无',
      )
      yield report(
        '线圈回路缺少可用电源',
        `线圈两端尚未形成有效控制电源组合。有效组合支持相线 + N、L1/L2、L1/L3、L2/L3，也支持 DC+ / DC-。当前识别：A1=${a1}，A2=${a2}。`,
        '补上线圈两端的有效供电，或检查中间开关、触点编号是否写错。',
      )
      continue
    }
    const [first, second] = [a[0], b[0]]
    if (!first || !second || findSupplyPair(a, b)) continue
    if (first === second) {
      // A resistor across the coil brings the potential of its other end: it is merely switched off.
      if (![0, 1].every((pin) => context.isFedDirectly(symbol, pin, first))) continue
      if (context.isSwitchedOver(symbol)) continue
      yield report(
        '线圈两端同电位',
        `线圈两端当前都是 ${first}，不会形成有效电压差。`,
        '检查线圈两端是否分别接到相线与 N、L1/L2/L3 中两个不同相，或 DC+ / DC-，避免两端接到同一电源节点。',
      )
    } else if (a.some(isPhasePower) && b.some(isPhasePower))
      yield report(
        '线圈接入了跨相电压',
        `线圈两端当前分别为 ${first} / ${second}，没有识别为有效的 L1/L2/L3 任意两相组合。`,
        '若使用跨相线圈，请接入 L1/L2/L3 中任意两个不同相；否则将其中一端改接到 N。',
      )
    else
      yield report(
        '控制电源异常',
        `线圈两端当前为 ${first} / ${second}，请检查控制回路配置。`,
        '按相线进入控制回路、经开关触点到线圈、线圈另一端回到 N，或按 L1/L2/L3 任意两相、DC+ / DC- 供电方式检查。',
      )
  }
}

/** Whether it is fed without the open contacts of all those whose closed ones it needs. */
function isFedWhileOut(coil: SchemaSymbol, context: CheckContext): boolean {
  const open = context.devices
    .filter(
      ({ deviceId, deviceType }) => hasCoil(deviceType) && dependsOn(coil, deviceId, ['device.ncClosed'], context),
    )
    .flatMap(({ deviceId }) => context.membersOf(deviceId))
    .filter(({ symbolRole }) => symbolRole === 'no' || symbolRole === 'main')
  return [0, 1].every((pin) => context.isFedWithout(coil, pin, new Set(open)))
}

const isRelay = ({ deviceType }: SchemaSymbol) => deviceType === 'relay'

interface OwnContact extends Pick<Finding, 'title' | 'detail'> {
  flags: readonly ContactCondition[]
  /** The coil pulls in first. */
  isOpening?: true
  suggestedAction: string
}

const OWN_CONTACTS: readonly OwnContact[] = [
  {
    flags: ['device.ncClosed'],
    isOpening: true,
    title: '线圈串入了自己的常闭触点',
    detail: '线圈一吸合，自己的常闭触点就断开线圈回路；释放后触点又闭合：会不停地吸合、释放。',
    suggestedAction: '检查触点编号：互锁要串入对方的常闭触点。',
  },
  {
    flags: ['device.noClosed', 'device.timeDelayNoClosed'],
    title: '线圈串入了自己的常开触点',
    detail: '线圈不吸合，自己的常开触点就不闭合；触点不闭合，线圈就不能得电：永远不会吸合。',
    suggestedAction: '自锁触点要与启动按钮并联；检查触点的接线和编号。',
  },
  {
    flags: ['device.mainClosed'],
    title: '线圈接在自己的主触头后面',
    detail: '线圈不吸合，主触头就不闭合；主触头不闭合，线圈就不能得电：永远不会吸合。',
    suggestedAction: '把线圈回路改接到主触头的电源侧。',
  },
]

const works = (kind: string) => kind !== 'PE'
