import type { Values } from './catalogue.ts'

export const LOAD_POINTS = [3704, 3707, 3710, 3713, 3716].map((code) => ({
  frequency: String(code),
  low: String(code + 1),
  high: String(code + 2),
}))

export type LoadCurveProblem = 'frequency-order' | 'torque-order'

/** What is wrong, and at which point. */
type Found<Kind> = [kind: Kind, at: number]

function loadCurveProblems(values: Values): Found<LoadCurveProblem>[] {
  const points = LOAD_POINTS.map((point) => ({
    frequency: values[point.frequency] ?? 0,
    isInverted: (values[point.low] ?? 0) >= (values[point.high] ?? 0),
  }))
  const falls = points.map(({ frequency }, at) => at > 0 && points[at - 1]!.frequency >= frequency)
  return [
    ...falls.flatMap((isWrong, at): Found<LoadCurveProblem>[] => (isWrong ? [['frequency-order', at]] : [])),
    ...points.flatMap(({ isInverted }, at): Found<LoadCurveProblem>[] => (isInverted ? [['torque-order', at]] : [])),
  ]
}

export const loadCurveProblem = (values: Values) => loadCurveProblems(values)[0]?.[0] ?? null

type PumpProblem =
  | 'pfc-negative-min-frequency'
  | 'pfc-insufficient-relays'
  | 'pfc-start-low-order'
  | 'pfc-start-above-maximum'
  | 'pfc-low-below-minimum'

/** What a relay does, by parameters 1401 to 1403; without one by its own number. */
export const relayFunction = (values: Values, relay: number) => Math.round(values[String(1400 + relay)] ?? relay)
const PUMP_RELAY = 31

/** Relays that switch the pumps beside the drive's own, in order. */
export const pumpRelays = (values: Values) => [1, 2, 3].filter((relay) => relayFunction(values, relay) === PUMP_RELAY)

function pumpProblems(values: Values): Found<PumpProblem>[] {
  if (!((values['8123'] ?? 0) > 0)) return []
  const [lowest, highest] = [values['2007'] ?? 0, values['2008'] ?? 50]
  const found: Found<PumpProblem>[] = []
  if (lowest < 0) found.push(['pfc-negative-min-frequency', 0])
  if (Math.round(values['8117'] ?? 1) > pumpRelays(values).length) found.push(['pfc-insufficient-relays', 0])
  for (const at of [0, 1, 2]) {
    const [start, low] = [values[8109 + at] ?? 50, values[8112 + at] ?? 25]
    if (start <= low) found.push(['pfc-start-low-order', at])
    if (start > highest - 1) found.push(['pfc-start-above-maximum', at])
    if (low < lowest + 1) found.push(['pfc-low-below-minimum', at])
  }
  return found
}

/** Settings of the pumps with which the drive trips. */
const PUMP_FAULTS: Partial<Record<PumpProblem, string>> = {
  'pfc-negative-min-frequency': 'F1001',
  'pfc-insufficient-relays': 'F1012',
}
const worstPumpProblem = (values: Values) => pumpProblems(values).find(([kind]) => PUMP_FAULTS[kind])?.[0]

/** The fault that the settings of the pumps cause. */
export function pumpFault(values: Values): string | undefined {
  const problem = worstPumpProblem(values)
  return problem && PUMP_FAULTS[problem]
}

/** Lower limits whose upper one is the next parameter. */
const LOWER_LIMITS = [1301, 1304, 1104, 1107, 1502, 1504, 1508, 1510, 2007, 2502, 2504, 2506]

type Group = 'load' | 'pumps' | 'sensor' | 'limits'
interface Problem {
  group: Group
  /** Tells two problems of one kind apart. */
  id: string
  body: string
  dialog: readonly [english: string, chinese: string]
}

const problem = (group: Group, id: string, body: string, ...dialog: [string, string]): Problem => ({
  group,
  id,
  body,
  dialog,
})

const TEXTS: Readonly<Record<LoadCurveProblem | PumpProblem, Problem>> = Object.fromEntries(
  [
    problem('load', 'frequency-order', 'LOAD FREQ', 'LOAD FREQ POINTS MUST INCREASE', '负载频率点必须递增'),
    problem('load', 'torque-order', 'LOAD TORQ', 'LOW TORQUE MUST BE BELOW HIGH', '欠载转矩必须小于过载转矩'),
    problem(
      'pumps',
      'pfc-negative-min-frequency',
      'PFC MIN F',
      'PFC MINIMUM FREQ CANNOT BE NEGATIVE',
      'PFC 启用时最小频率不能为负',
    ),
    problem('pumps', 'pfc-insufficient-relays', 'PFC RELAY', 'NOT ENOUGH PFC RELAY OUTPUTS', 'PFC 继电器数量不足'),
    problem(
      'pumps',
      'pfc-start-low-order',
      'PFC FREQ',
      'PFC START FREQ MUST EXCEED LOW FREQ',
      'PFC 起动频率必须大于停止频率',
    ),
    problem('pumps', 'pfc-start-above-maximum', 'PFC HIGH', 'PFC START FREQ TOO HIGH', 'PFC 起动频率超过最大频率限制'),
    problem('pumps', 'pfc-low-below-minimum', 'PFC LOW', 'PFC LOW FREQ TOO LOW', 'PFC 停止频率低于最小频率限制'),
  ].map((each) => [each.id, each]),
) as Record<LoadCurveProblem | PumpProblem, Problem>

const SENSOR = problem(
  'sensor',
  'sensor',
  'ALARM > FAULT',
  'ALARM LIMIT CANNOT EXCEED FAULT LIMIT',
  '报警极限不能大于故障极限',
)

function problemsOf(values: Values, code: string): Problem[] {
  const found = [...loadCurveProblems(values), ...pumpProblems(values)].map(([kind, at]) => ({
    ...TEXTS[kind],
    id: `${kind} ${at}`,
  }))
  const setsSensor = code === '3503' || code === '3504'
  if (setsSensor && (values['3501'] ?? 0) <= 4 && values['3503']! > values['3504']!) found.push(SENSOR)
  for (const low of LOWER_LIMITS)
    if (values[low]! > values[low + 1]!)
      found.push(problem('limits', `limits ${low}`, 'MIN > MAX', 'MINIMUM CANNOT EXCEED MAXIMUM', '下限不能大于上限'))
  return found
}

const ORDER: Readonly<Record<'body' | 'dialog', readonly Group[]>> = {
  body: ['sensor', 'limits', 'load', 'pumps'],
  dialog: ['load', 'pumps', 'sensor', 'limits'],
}

/** Why a macro can't be chosen: the drive would trip, and its keys couldn't mend what is wrong. */
export function macroProblem(values: Values): Problem | undefined {
  const problem = worstPumpProblem(values)
  return problem && TEXTS[problem]
}

/**
 * Why a value can't be saved. What was wrong before may be mended one by one: such a save is accepted as long as it makes
 * nothing worse.
 */
export function editProblem(values: Values, code: string, value: number, surface: 'body' | 'dialog'): Problem | null {
  const [before, after] = [problemsOf(values, code), problemsOf({ ...values, [code]: value }, code)]
  const known = new Set(before.map(({ id }) => id))
  const fresh = after.filter(({ id }) => !known.has(id))
  if (fresh.length === 0 && after.length < before.length) return null
  const order = ORDER[surface]
  const told = (fresh.length > 0 ? fresh : after).sort((a, b) => order.indexOf(a.group) - order.indexOf(b.group))
  return told[0] ?? null
}
