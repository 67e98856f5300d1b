/*
 * Goes through the symbols of a schematic and yields findings about their terminals: a wrong kind
 * of power on sockets, surge protectors and neutral poles, contacts bridged by a wire, terminals
 * left open, and lamps that can get no voltage. Three rules come from one factory, each with its
 * own table of terminals and, where needed, a test for wirings that are right in another way. The
 * rule for symbol wiring passes each symbol on to narrower generators by its type, so one symbol
 * can get several findings. What is joined or fed is asked from the context.
 */
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { PinPair, PowerKind } from '#catalogue/symbols/record.ts'
import { type CheckContext, isLamp, isOutput, takesCurrent } from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import { findLoadInSeries, isVoltmeter } from '#view/schematic/check/series.ts'
import { findReachableSupplyPair, formatPowers, type Reach } from '#view/schematic/check/supply.ts'
import { liveKind } from '#view/schematic/circuit/loads.ts'
import { isPhasePower } from '#view/schematic/model/powers.ts'
import { SchemaTagInfer } from '#view/schematic/model/tags.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { isOpen } from './current-transformers.ts'
import { PHASES } from './meters.ts'

interface Terminal {
  pin: number
  expected: readonly PowerKind[]
  category: string
  title: string
  /** What stands before the present power. */
  detail: string
  suggestedAction: string
}

const socket = (pin: number, point: string, expected: readonly PowerKind[], wire: string, suggestedAction: string) => ({
  pin,
  expected,
  category: '接线完整性',
  title: `${point}不是 ${expected.join('/')}`,
  detail: `${point}应接${wire}`,
  suggestedAction,
})
const neutralPole = (pin: number): Terminal => ({
  pin,
  expected: ['N'],
  category: '接线建议',
  title: '中性极应接入 N',
  detail: '漏电保护器的中性极，应接入 N',
  suggestedAction: '将漏电保护器中性极接到 N。',
})

const SOCKETS: Readonly<Record<string, readonly Terminal[]>> = {
  receptacle: [
    socket(0, '零线端子', ['N'], '零线 N', '将插座左侧零线端子接到 N。'),
    socket(1, '地线端子', ['PE'], '地线 PE', '将插座中间地线端子接到 PE。'),
    socket(2, '火线端子', PHASES, '火线 L、L1、L2 或 L3', '将插座右侧火线端子接到 L、L1、L2 或 L3。'),
  ],
}
/** Point 1 takes a conductor, point 2 the earth. */
const EARTH_POINT = 1
const SURGE_PROTECTORS: Readonly<Record<string, readonly Terminal[]>> = {
  surge_protector: [
    {
      pin: EARTH_POINT,
      expected: ['PE'],
      category: '接线完整性',
      title: '点2不是 PE',
      detail: '防雷器点2应接地线 PE',
      suggestedAction: '将防雷器点2接到地线 PE。',
    },
  ],
}
/** They stay joined while the others are switched off. */
const NEUTRAL_POLES: Readonly<Record<string, readonly Terminal[]>> = Object.fromEntries(
  Object.entries(SYMBOLS).flatMap(([type, { guard, positions }]) =>
    guard === 'rcd' ? [[type, positions?.off?.map(([pin]) => neutralPole(pin)) ?? []]] : [],
  ),
)

/** Terminals that must carry one certain kind, but for those that are right in another way. */
const checkTerminals = (
  terminals: Readonly<Record<string, readonly Terminal[]>>,
  isRight: (symbol: SchemaSymbol, context: CheckContext) => boolean = () => false,
): Rule =>
  function* (context) {
    // An unwired terminal is passed over here, as it is reported as open elsewhere. What remains
    // in `words` is the title and the suggested action, which go into the finding unchanged.
    for (const symbol of context.symbols)
      for (const { pin, expected, category, detail, ...words } of terminals[symbol.symbolType] ?? [])
        if (context.isWired(symbol, pin) && !context.pinAccepts(symbol, pin, expected) && !isRight(symbol, context))
          yield about(symbol, category, {
            severity: 'warning',
            detail: `${detail}，当前为 ${context.describePinPower(symbol, pin)}。`,
            ...words,
          })
  }

export const checkReceptacles = checkTerminals(SOCKETS, isBehindLamp)
export const checkSurgeProtectors = checkTerminals(SURGE_PROTECTORS, isEarthedByAnother)
export const checkRcdNeutral = checkTerminals(NEUTRAL_POLES)

/** The lamp itself is told that it shares its voltage. */
function isBehindLamp(socket: SchemaSymbol, context: CheckContext): boolean {
  // The search for a load in series starts from the lamp, so every lamp is asked whether the load
  // it finds is this very socket.
  return context.symbols.some((symbol) => isLamp(symbol) && findLoadInSeries(context, symbol) === socket)
}

/** Three protectors may lead from the phases to the neutral, and a fourth one from there to the earth. */
function isEarthedByAnother(symbol: SchemaSymbol, context: CheckContext): boolean {
  // Only a point 2 that lies on the neutral can be excused. On a phase, say, the finding stands
  // whatever the other protectors do.
  if (!context.pinAccepts(symbol, EARTH_POINT, ['N'])) return false
  // Contacts are followed too, so a switch between the neutral and the fourth protector does not
  // hide it.
  const neutral = context.joinedPins([symbol.pinList[EARTH_POINT]!.id], { throughContacts: true })
  return context.symbols.some(
    (other) =>
      other.symbolType === symbol.symbolType &&
      neutral.has(other.pinList[0]!.id) &&
      context.isWired(other, EARTH_POINT) &&
      context.pinAccepts(other, EARTH_POINT, ['PE']),
  )
}

/** A wire past a contact does its work for it, whatever that does. */
export const checkBridgedContacts: Rule = function* (context) {
  for (const symbol of context.symbols) {
    // Both ends of the contact on one conductor means that wires alone already join them.
    const isBridged = (pin: number) =>
      context
        .linksAt(symbol, pin)
        .some(({ to, isContact }) => isContact && context.conductorOf(symbol, pin) === context.conductorOf(symbol, to))
    if (symbol.pinList.some((_, pin) => isBridged(pin)))
      yield about(symbol, '接线完整性', {
        severity: 'warning',
        title: '触点被导线短接',
        detail: '触点两端由导线直接相连，电流从导线通过：触点断开也不起作用。',
        suggestedAction: '拆除跨过触点的导线。',
      })
  }
}

/** Contacts that follow no device, and terminals that nobody has wired. */
export const checkSymbolWiring: Rule = function* (context) {
  for (const symbol of context.symbols) {
    // A contact without a device is reported and still goes on to the wiring checks below.
    const { symbolRole, deviceId } = symbol
    if ((symbolRole === 'no' || symbolRole === 'nc') && !deviceId)
      yield about(symbol, '设备关联', {
        severity: 'warning',
        title: '未绑定设备',
        detail: '当前触点还没有归属到对应设备，当前不会参与导通。',
        suggestedAction:
          SchemaTagInfer(symbol.tagName || symbol.displayTag) === 'overload'
            ? `热继电器的触点有专用符号：删除这个触点，改用“${SYMBOLS[`thermal_relay_contact_${symbolRole}`].picker!.title}”。`
            : '编辑触点编号，使用与目标线圈相同的编号，例如 KA1 或 KM1。',
      })
    // A change-over switch may leave ways unused, so its terminals are judged by pairs and not by
    // the plain count of open ones.
    const paths = switchPaths(symbol)
    if (paths) yield* checkChangeOverSwitch(symbol, paths, context)
    else if (
      SYMBOLS[symbol.symbolType].load !== 'three_phase_autotransformer' &&
      symbolRole !== 'origin' &&
      !isOpen(symbol, context)
    )
      yield* checkUnwired(symbol, context)
    if (symbol.symbolType === 'spst_switch') yield* checkSwitchedNeutral(symbol, context)
    if (isLamp(symbol) || SYMBOLS[symbol.symbolType].load === 'indicator') yield* checkLampSupply(symbol, context)
  }
}

/** So many of the last terminals only lead on. */
const MAY_END_THERE: { readonly [Type in SymbolType]?: number } = { ct_three_phase_meter: 1 }

/**
 * With four terminals and two of them wired, `open` is 2 and the finding is a mere hint. With none
 * wired, `open` equals `all` and it becomes a warning.
 */
function* checkUnwired(symbol: SchemaSymbol, context: CheckContext): Generator<Finding> {
  const all = symbol.pinList.length - (MAY_END_THERE[symbol.symbolType] ?? 0)
  const open = all - context.wiredPins(symbol, [...symbol.pinList.keys()].slice(0, all)).length
  if (open === 0) return
  yield about(symbol, '接线完整性', {
    severity: open === all ? 'warning' : 'info',
    title: '存在未接线端子',
    detail: `共有 ${open} 个端子尚未接线，可继续完善回路或忽略。`,
    suggestedAction: open === all ? '至少连接一个端子，或删除暂不使用的符号。' : '补齐剩余端子的导线，确保回路完整。',
  })
}

/** A light switch between its lamps and the neutral of the mains. */
function* checkSwitchedNeutral(symbol: SchemaSymbol, context: CheckContext): Generator<Finding> {
  // The test for length is needed because `every` holds for an empty list: a pin that reaches
  // nothing would pass for neutral.
  const isNeutral = (reach: readonly Reach[]) =>
    reach.length > 0 && reach.every((one) => one.power === 'N' && context.isFromMains(one))
  // The pin reaches no supply by itself, but past the lamps it finds phases of the mains and
  // nothing else.
  const hangsOnLamps = (pin: number) => {
    const behind = context.reachablePowers(symbol, pin, true)
    return context.reachablePowers(symbol, pin).length === 0 && behind.length > 0 && behind.every(isMainsPhase)
  }
  const isMainsPhase = (one: Reach) => isPhasePower(one.power) && context.isFromMains(one)
  // Tried both ways round, as the switch may be drawn either way. With N at pin 0 and L behind a
  // lamp at pin 1 it is reported; with L directly at pin 1 it is not.
  if (![0, 1].some((pin) => isNeutral(context.reachablePowers(symbol, pin)) && hangsOnLamps(1 - pin))) return
  yield about(symbol, '接线完整性', {
    severity: 'warning',
    title: '接在零线上',
    detail: '开关断开后灯不亮，灯座却仍然带电，换灯泡时会触电。',
    suggestedAction: '把开关改接到相线上，灯的另一端直接接零线。',
  })
}

/** A lamp or a sounder with both wires that stays dead in every position of the switches. */
function* checkLampSupply(symbol: SchemaSymbol, context: CheckContext): Generator<Finding> {
  // A lamp that is lit needs no advice, and one with an open terminal has already been told so by
  // the check for unwired ones.
  if (symbol.loadResult?.lit || context.wiredPins(symbol).length < 2) return
  const reach = (throughLamps: boolean) =>
    [0, 1].map((pin) => context.reachablePowers(symbol, pin, throughLamps)) as [Reach[], Reach[]]
  const works = ([a, b]: [Reach[], Reach[]]) =>
    findReachableSupplyPair(a, b, (one, other) => liveKind(one, other) !== null)
  // The lamp's own ways come first. Only when they give no working pair are the ways through other
  // lamps tried, so lamps in series with nothing but lamps stay unreported.
  if (works(reach(false))) return
  const [a, b] = reach(true)
  if (works([a, b]) || signalsOpenContact(symbol, context) || comparesSupplies(symbol, context)) return
  const load = isLamp(symbol) ? '灯' : SYMBOLS[symbol.symbolType].name
  // From here on the first cause that fits is the only one reported: a load in series, then a PE
  // end, then the general message with what each end reaches.
  const partner = findLoadInSeries(context, symbol)
  if (partner) {
    const name = displayNameOf(partner)
    if (SYMBOLS[partner.symbolType].socket) {
      yield about(symbol, '接线完整性', {
        severity: 'info',
        title: `与插座 ${name} 串联`,
        detail: `${name} 插上用电器，${load}才有电流通过，并与用电器分担电压。`,
        suggestedAction: `将${load}改为与 ${name} 并联。串联的校验灯除外。`,
      })
      return
    }
    yield about(symbol, '接线完整性', {
      severity: 'warning',
      title: '回路缺少可用电源',
      detail: isVoltmeter(partner)
        ? `${load}与 ${name} 串联：电压表的内阻很大，电压几乎都在 ${name} 上，${load}不工作。`
        : `${load}与 ${name} 串联，两者分担电压，都得不到额定电压。`,
      suggestedAction: `将${load}改为与 ${name} 并联。`,
    })
    return
  }
  const [first, second] = [a, b].map((reach) => formatPowers(reach.map(({ power }) => power)) || '无')
  // Whole texts are compared, so this takes an end that reaches PE and nothing else, while the
  // other end reaches something. If the other end is dead, the general message below says more.
  if ([first, second].includes('PE') && ![first, second].includes('无')) {
    yield about(symbol, '接线完整性', {
      severity: 'warning',
      title: '回路缺少可用电源',
      detail: `${load}的一端接在 PE 上。PE 是保护线，平时不允许有电流通过，不能代替零线。`,
      suggestedAction: '将这一端改接到零线 N。',
    })
    return
  }
  yield about(symbol, '接线完整性', {
    severity: 'warning',
    title: '回路缺少可用电源',
    detail: `${load}的两端在任何开关位置都得不到工作电压。当前识别：一端为 ${first}，另一端为 ${second}。`,
    suggestedAction: `检查${load}的相线和零线是否都接到了电源。`,
  })
}

/** Whether the lamp lies across a button or a fuse: while that is open it glows, fed through the load behind it. */
function signalsOpenContact(lamp: SchemaSymbol, context: CheckContext): boolean {
  // Once the button closes, both ends reach the same supply. An end that reaches nothing cannot
  // lie across such a contact.
  if ([0, 1].some((pin) => context.reachablePowers(lamp, pin).length === 0)) return false
  return [0, 1].some((pin) => {
    // Either end may be the one at the load. The conductor at the opposite end is then the side of
    // the supply.
    const before = context.conductorOf(lamp, 1 - pin)
    const isBefore = (id: string) => {
      const place = context.ownerOf(id)
      return place !== undefined && context.conductorOf(place.symbol, place.pin) === before
    }
    // The walk must not step onto the supply side, or it would pass through the button itself and
    // find the source there. For L, button, coil and N with the lamp across the button, it holds
    // the near pin of the coil, while the far pin at N stays outside.
    const behind = context.joinedPins([lamp.pinList[pin]!.id], { throughContacts: true, avoids: isBefore })
    // One pin of the load must lie behind the contact and another beyond both sides, so that
    // current through the lamp has a way on.
    const isFedThere = (load: SchemaSymbol) =>
      load !== lamp &&
      isConsumer(load) &&
      load.pinList.some(({ id }) => behind.has(id)) &&
      load.pinList.some(({ id }) => !behind.has(id) && !isBefore(id))
    const places = [...behind].flatMap((id) => context.ownerOf(id) ?? [])
    // With a source of its own behind the contact, the load is not fed through the lamp.
    const hasSource = places.some((place) => place.symbol.symbolRole === 'origin' || isOutput(place))
    return !hasSource && context.symbols.some(isFedThere)
  })
}

/** Between like phases of two supplies, each with all three, lamps go dark when the two run in step. */
function comparesSupplies(lamp: SchemaSymbol, context: CheckContext): boolean {
  // Counts the symbols that supply this phase. One supply drawn with L1, L2 and L3 once each does
  // not qualify.
  const isDrawnTwice = (phase: PowerKind) =>
    context.symbols.filter(({ originPower }) => originPower === phase).length > 1
  // A lamp from L1 of one supply to L1 of the other has no working pair, yet is right. Both ends
  // on the same source do not count.
  const [a, b] = [0, 1].map((pin) => context.reachablePowers(lamp, pin)) as [readonly Reach[], readonly Reach[]]
  return (
    ['L1', 'L2', 'L3'].every((phase) => isDrawnTwice(phase as PowerKind)) &&
    a.some((one) =>
      b.some((other) => one.power === other.power && isPhasePower(one.power) && one.source !== other.source),
    )
  )
}

export const isConsumer = (symbol: SchemaSymbol) =>
  takesCurrent(symbol) || symbol.symbolRole === 'motor' || SYMBOLS[symbol.symbolType].socket !== undefined

/** The pairs of pins that a change-over switch can join. */
function switchPaths(symbol: SchemaSymbol): readonly PinPair[] | undefined {
  // Where positions are given, the pairs of all of them are taken together. Otherwise the pins
  // pair up in rows: six pins give [0, 1], [2, 3] and [4, 5].
  const { spareWays, positions } = SYMBOLS[symbol.symbolType]
  if (!spareWays) return undefined
  if (positions) return Object.values(positions).flat()
  return Array.from({ length: symbol.pinList.length >> 1 }, (_, row): PinPair => [2 * row, 2 * row + 1])
}

function* checkChangeOverSwitch(
  symbol: SchemaSymbol,
  paths: readonly PinPair[],
  context: CheckContext,
): Generator<Finding> {
  const wiring = (title: string, detail: string) => about(symbol, '接线完整性', { severity: 'warning', title, detail })
  // Returns early, or a switch without wires would also be told that it has no complete path.
  if (context.wiredPins(symbol).length === 0) {
    yield wiring('未接入任何回路', '当前开关的端子都还没有接线，请至少连接一条线后再参与检查。')
    return
  }
  // Holds 0, 1 or 2 for each path. With [2, 1] only the half-wired path is reported, with [1, 0]
  // the lack of a complete one as well.
  const ends = paths.map((pair) => context.wiredPins(symbol, pair).length)
  if (ends.includes(1)) yield wiring('存在半接线通路', '部分可切换通路目前只接了一侧，切到对应状态时不会形成有效通路。')
  if (!ends.includes(2))
    yield wiring(
      '暂无完整可用通路段',
      '当前虽然已经接入了导线，但还没有任何一组可切换通路两侧都接线，切换状态后仍不会形成有效通路。',
    )
  // A position that joins nothing, such as off, is no cause for a hint.
  const active = context.activePairs(symbol)
  if (active.length > 0 && !active.some((pair) => context.wiredPins(symbol, pair).length === 2))
    yield about(symbol, '状态检查', {
      severity: 'info',
      title: '当前状态未导通已接入回路',
      detail: '当前状态下的导通通路还没有同时接入两侧回路，切换后暂时不会产生实际导通效果。',
    })
}
