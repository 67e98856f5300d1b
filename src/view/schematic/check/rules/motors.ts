import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LoadKind, PowerKind } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import { findShorts, type Short } from '#view/schematic/check/shorts.ts'
import { formatPowers } from '#view/schematic/check/supply.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { isPhasePower } from '#view/schematic/model/powers.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** The terminals that feed a motor, and its earth. */
const MOTORS: {
  readonly [Kind in LoadKind]?: { readonly power: readonly number[]; readonly earth: number; readonly hint: string }
} = {
  motor_3phase: { power: [0, 1, 2], earth: 3, hint: '请检查三相主回路是否完整。' },
  star_delta_motor: { power: [0, 1, 2, 3, 4, 5], earth: 6, hint: '请检查星三角主回路和桥接关系。' },
  two_speed_motor: {
    power: [0, 1, 2, 3, 4, 5],
    earth: 6,
    hint: '请检查低速绕组 1U/1V/1W、高速绕组 2U/2V/2W 以及短接关系。',
  },
}

const motorOf = (symbol: SchemaSymbol) => MOTORS[SYMBOLS[symbol.symbolType].load!]

type Words = Pick<Finding, 'severity' | 'title' | 'detail'>

/** What the last run said of a motor that doesn't turn as it should. */
const FAULTS: Readonly<Record<string, Words>> = {
  conflict: {
    severity: 'error',
    title: '相序冲突',
    detail: '电机三相端子出现了多相混入，请检查主回路和连接点。',
  },
  invalid: {
    severity: 'error',
    title: '相序错误',
    detail: '电机三相输入存在重复相别，无法形成有效旋转磁场。',
  },
  invalid_power: {
    severity: 'error',
    title: '电源类型错误',
    detail: '双速电机动力端已接入 L，但没有形成 L1/L2/L3 三相输入。L 会被视为端子带电，但不能作为有效三相电机输入。',
  },
  simultaneous_speed: {
    severity: 'error',
    title: '高低速同时接入',
    detail: '双速电机不能同时给低速绕组 1U/1V/1W 和高速绕组 2U/2V/2W 接入 L/L1/L2/L3，请检查接触器互锁与主回路接线。',
  },
  low_not_shorted: {
    severity: 'warning',
    title: '高速运行接线异常',
    detail: '高速运行时应由 2U/2V/2W 接电源，1U/1V/1W 端经外部连线或闭合触点短接。当前低速端未形成有效短接。',
  },
}
/** All six terminals are live, and yet the windings don't lie between the phases in turn. */
const NO_DELTA: Words = {
  severity: 'warning',
  title: '三角形接法错误',
  detail:
    '六个端子都带电，电机却不能正常运转：三个绕组没有依次接在三相之间。三角形应为 U1 与 W2、V1 与 U2、W1 与 V2 相连。',
}
/** So are all ends in star when a phase hangs on the star point. */
const LIVE_STAR: Words = {
  severity: 'warning',
  title: '星点接入了相线',
  detail: '星形连接时，W2、U2、V2 只能互相短接。现在星点上带有电源的相线，有绕组的两端接在同一相上，电机不转。',
}
/** The phases are there, and some winding leads nowhere. */
const NO_BRIDGE: Words = {
  severity: 'warning',
  title: '存在缺相',
  detail:
    '三相电源已接到电机，绕组之间的桥接却不完整：只有部分绕组有电流，电机会过热烧毁。请检查桥接线：星形应短接 W2、U2、V2，三角形应连接 U1 与 W2、V1 与 U2、W1 与 V2。',
}
const FIRST_FAULTS = ['conflict', 'invalid', 'invalid_power', 'loss']

/** By the motor's id what its earth terminal carries that was wired to it. */
export function findEarthFaults(context: CheckContext): ReadonlyMap<string, readonly PowerKind[]> {
  const suspects = context.symbols.filter(({ loadResult }) => loadResult?.peFaultPowers?.length)
  const shorts = suspects.length > 0 ? findShorts(context) : []
  // Where a phase gets to the earth somewhere else, this terminal is wired as it should be.
  const isWrongHere = (symbol: SchemaSymbol) =>
    !symbol.loadResult!.grounded || shorts.some((short) => entersAt(symbol.pinList[motorOf(symbol)!.earth]!, short))
  return new Map(suspects.filter(isWrongHere).map(({ id, loadResult }) => [id, loadResult!.peFaultPowers!]))
}

/** Whether the way from the live end comes to this terminal before any other that wires join with it. */
function entersAt(pin: SchemPin, { pins }: Short): boolean {
  const [before, last] = [pins.indexOf(pin) - 2, pins.indexOf(pin) - 1].map((at) => pins[at])
  return last !== undefined && (!before || before.symbolId === last.symbolId)
}

export const checkMotors: Rule = function* (context) {
  const earthFaults = findEarthFaults(context)
  for (const symbol of context.symbols) {
    const motor = motorOf(symbol)
    if (!motor || symbol.pinList.length <= motor.earth) continue
    const { power, earth, hint } = motor
    const isFed = context.wiredPins(symbol, power).length > 0
    if (!isFed && !context.isWired(symbol, earth)) continue
    const report = (words: Words) => about(symbol, '电机检查', words)
    const foreign = earthFaults.get(symbol.id) ?? []
    if (foreign.length > 0)
      yield report({
        severity: 'error',
        title: '的 PE 端子接线错误',
        detail: `保护接地端子当前带有 ${formatPowers(foreign)}，PE 端子只能接保护地，请检查接线。`,
      })
    if (!isFed) continue
    const fault = faultOf(symbol, context, hint)
    if (fault) yield report(fault)
    if (symbol.loadResult?.grounded === false && foreign.length === 0)
      yield report({
        severity: 'warning',
        title: '未连接 PE',
        detail: '三相电机已接入主回路，但保护接地端子尚未连接。',
      })
  }
}

function faultOf(symbol: SchemaSymbol, context: CheckContext, hint: string): Words | undefined {
  const { state = '', text = '停机' } = symbol.loadResult?.motorState ?? {}
  const lacksPhase = text === '缺相'
  const isLive = (pin: number) => context.powers(symbol, pin).some(isPhasePower)
  const isFed = (pin: number) => context.stablePowers(symbol, pin).some(isPhasePower)
  if (SYMBOLS[symbol.symbolType].load === 'star_delta_motor' && (state === 'stop' || lacksPhase)) {
    const rows = [
      [0, 1, 2],
      [3, 4, 5],
    ]
    const [above, below] = rows.map((row) => row.every(isFed))
    const [fewest = 0, most = 0] = rows
      .map((row) => new Set(row.flatMap((pin) => context.stablePowers(symbol, pin))).size)
      .sort()
    if (above && below) return most < 3 ? FAULTS.invalid : fewest === 1 ? LIVE_STAR : NO_DELTA
    if (lacksPhase && (above || below)) return NO_BRIDGE
  }
  if (lacksPhase) return { severity: 'warning', title: '存在缺相', detail: `当前电机状态为“${text}”，${hint}` }
  const bothSpeeds =
    SYMBOLS[symbol.symbolType].load === 'two_speed_motor' && [0, 1, 2].some(isLive) && [3, 4, 5].some(isLive)
  return FAULTS[bothSpeeds && !FIRST_FAULTS.includes(state) ? 'simultaneous_speed' : state]
}
