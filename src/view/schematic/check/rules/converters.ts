import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LoadKind } from '#catalogue/symbols/record.ts'
import {
  type CheckContext,
  AUTOTRANSFORMER_ENDS as ENDS,
  AUTOTRANSFORMER_INPUTS as INPUTS,
  isOutput,
} from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import {
  assignDistinctPhases,
  findReachableSupplyPair,
  findSupplyPair,
  formatPowers,
  isThreePhasePower,
  nearest,
  powerLabel,
} from '#view/schematic/check/supply.ts'
import { isInConflict } from '#view/schematic/circuit/live-circuit.ts'
import { isIsolating } from '#view/schematic/circuit/supplies.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { isConsumer } from './terminals.ts'

type Words = Pick<Finding, 'severity' | 'title' | 'detail' | 'suggestedAction'>

/** How a rectifier's sides are called, and those of the others. */
const RECTIFIER = {
  input: '交流输入侧',
  output: '直流输出侧',
  supply: '直流电源',
  kind: '交流',
  part: '整流桥的交流输入侧',
}
const CONVERTER = { input: '输入侧', output: '输出侧', supply: '电源', kind: '', part: '电源转换元件的输入侧' }
const SIDES: { readonly [Kind in LoadKind]?: typeof RECTIFIER } = {
  single_phase_transformer: CONVERTER,
  switching_power_supply: CONVERTER,
  rectifier_bridge: RECTIFIER,
}

/** Why a transformer, power supply or rectifier gives nothing. */
export const checkPowerConverters: Rule = function* (context) {
  for (const symbol of context.symbols) {
    const { load } = SYMBOLS[symbol.symbolType]
    const sides = load && SIDES[load]
    const fault = sides && symbol.pinList.length >= 4 && converterFault(symbol, context, sides)
    if (fault) yield about(symbol, '电源转换', fault)
  }
}

function converterFault(symbol: SchemaSymbol, context: CheckContext, sides: typeof RECTIFIER): Words | undefined {
  const { input, output, supply, kind, part } = sides
  // Where kinds meet that must not it is told as a short circuit.
  const live =
    isIsolating(symbol) &&
    [2, 3].some((pin) => context.hangsOnMains(symbol, pin)) &&
    ![2, 3].some((pin) => isInConflict(symbol.pinList[pin]!))
  if (live)
    return {
      severity: 'error',
      title: `${output}接入了电源相线`,
      detail: `电源的相线直接接到了${output}：低压回路会带上市电，烧坏 ${displayNameOf(symbol)} 和它的负载，人也会触电。`,
      suggestedAction: `把相线从${output}拆下，只接到${input}。`,
    }
  const inputs = context.wiredPins(symbol, [0, 1]).length
  const hasLoad = context.wiredPins(symbol, [2, 3]).length > 0
  if (inputs === 0 && !hasLoad) return undefined
  if ([0, 1].some((pin) => context.isOnEarth(symbol, pin)))
    return {
      severity: 'error',
      title: `${input}接入了 PE`,
      detail: `${part}不应将 PE 当作工作回路导体，请检查${kind ? '交流输入接线' : '输入端接线'}。`,
    }
  if (inputs === 0)
    return {
      severity: 'warning',
      title: `${output}已接线但${input}未接线`,
      detail: `${output}已经接入回路，但${input}尚未接线，当前不会输出${supply}。`,
    }
  if (symbol.loadResult?.energized) return undefined
  if (inputs === 1)
    return {
      severity: hasLoad ? 'warning' : 'info',
      title: `${input}接线不完整`,
      detail: hasLoad
        ? `${output}已经接入回路，但${input}还有端子未接线，当前不会输出${supply}。`
        : `${input}还有端子未接线，请先补全${input}接线。`,
    }
  const isSupplied = (pins: readonly number[]) =>
    pins.every((pin) => context.reachablePowers(symbol, pin).some(({ power }) => power !== 'PE'))
  const ids = [0, 1].map((pin) => symbol.pinList[pin]!.id)
  const joined = [...context.joinedPins(ids, { throughContacts: true })].flatMap((id) => context.ownerOf(id) ?? [])
  // One that hangs on another converter waits for that, one without a load there for the rest of its wires.
  const feedsLoad = joined.some((place) => place.symbol !== symbol && isConsumer(place.symbol))
  const isReversed = isSupplied([2, 3]) && ![0, 1].some((pin) => isSupplied([pin]))
  if (isReversed && feedsLoad && !joined.some(isOutput))
    return {
      severity: 'warning',
      title: `${input}与${output}接反`,
      detail: `电源接在${output}，${input}却没有电源：当前不会输出${supply}。`,
      suggestedAction: `将电源改接到${input}，负载改接到${output}。`,
    }
  const direct = context.directSupplyOf(symbol)
  if (direct)
    return {
      severity: 'warning',
      title: `${input}接在直流电源上`,
      detail: `${input}接在 ${displayNameOf(direct)} 的直流输出上。${SYMBOLS[symbol.symbolType].load === 'switching_power_supply' ? '它要由交流电源供电，低压直流不能使它启动' : '变压器不能变换直流，没有输出，绕组还会过热'}。`,
      suggestedAction: `将${input}改接到交流电源。`,
    }
  const [first, second] = [0, 1].map((pin) => context.stablePowers(symbol, pin)[0])
  // Why a load between two right conductors gets nothing is told by itself.
  if (!first || !second || findSupplyPair([first], [second])) return undefined
  if (first === second) {
    // A resistor across the input brings the potential of its other end: it is merely switched off.
    if (![0, 1].every((pin) => context.isFedDirectly(symbol, pin, first))) return undefined
    const canBeFed = findReachableSupplyPair(context.reachablePowers(symbol, 0), context.reachablePowers(symbol, 1))
    if (canBeFed && context.isSwitchedOver(symbol)) return undefined
    return {
      severity: 'warning',
      title: `${input}两端同电位`,
      detail: `${input}当前都是 ${powerLabel(first)}，不会形成有效${kind}输入电压。`,
    }
  }
  return {
    severity: 'warning',
    title: `${input}供电组合无效`,
    detail: `${input}当前为 ${powerLabel(first)} / ${powerLabel(second)}，不在支持的${kind}输入组合内，当前不会输出${supply}。`,
  }
}

const TAPS = [6, 7, 8, 9, 10, 11]

export const checkAutotransformers: Rule = function* (context) {
  for (const symbol of context.symbols) {
    if (SYMBOLS[symbol.symbolType].load !== 'three_phase_autotransformer' || symbol.pinList.length < 12) continue
    const fault = autotransformerFault(symbol, context)
    if (fault) yield about(symbol, '电源转换', fault)
  }
}

function autotransformerFault(symbol: SchemaSymbol, context: CheckContext): Words | undefined {
  const wired = (pins: readonly number[]) => context.wiredPins(symbol, pins).length
  const [inputs, ends, taps] = [wired(INPUTS), wired(ENDS), wired(TAPS)]
  if (inputs + ends + taps === 0) return undefined
  if ([...INPUTS, ...ENDS].some((pin) => context.isOnEarth(symbol, pin)))
    return {
      severity: 'error',
      title: '接入了 PE',
      detail: '三相自耦变压器的点1/点3/点5应接 L1/L2/L3，点2/点4/点6应形成星点，不应将 PE 当作工作回路导体。',
      suggestedAction: '移除 PE，确认点1/点3/点5分别接入三相电源，点2/点4/点6只做星点短接。',
    }
  if (inputs === 0)
    return taps === 0
      ? undefined
      : {
          severity: 'warning',
          title: '输出侧已接线但输入侧未接线',
          detail: '输出点已经接入回路，但点1、点3、点5还没有接入 L1/L2/L3，当前不会输出三相电源。',
          suggestedAction: '将点1、点3、点5分别接入 L1、L2、L3，顺序可以互换。',
        }
  const phases = INPUTS.map((pin) =>
    context.reachablePowers(symbol, pin).filter(({ power }) => isThreePhasePower(power)),
  )
  const seen = phases
    .map((reach, at) => `点${INPUTS[at]! + 1}=${formatPowers(nearest(reach).map(({ power }) => power)) || '无'}`)
    .join('，')
  if (inputs < 3 || phases.some(({ length }) => length === 0))
    return {
      severity: taps > 0 ? 'warning' : 'info',
      title: '三相输入不完整',
      detail: `点1、点3、点5需要分别接入 L1/L2/L3 三相。当前识别：${seen}。`,
      suggestedAction: '补齐点1、点3、点5的三相输入，三相顺序可以互换，但不能重复。',
    }
  if (!assignDistinctPhases(phases))
    return {
      severity: 'warning',
      title: '三相输入相别重复',
      detail: `点1、点3、点5应能形成 L1/L2/L3 三个不同相。当前可达相别：${seen}。`,
      suggestedAction: '调整输入端接线，确保三相各出现一次。',
    }
  if (context.hasStarPoint(symbol)) return undefined
  return {
    severity: taps + ends > 0 ? 'warning' : 'info',
    title: '星点未形成',
    detail:
      '点2、点4、点6需要在外部短接成星点，并且不能与点1、点3、点5任一输入端短接。当前星点条件未满足，输出端不会输出三相电源。',
    suggestedAction: '将点2、点4、点6短接在同一节点，避免该节点碰到输入相线。',
  }
}
