import type { Values } from './catalogue.ts'

export const LOAD_POINTS = [3704, 3707, 3710, 3713, 3716].map((code) => ({
  frequency: String(code),
  low: String(code + 1),
  high: String(code + 2),
}))

export type LoadCurveProblem = 'frequency-order' | 'torque-order'

/** What is wrong, between which parameters, and how far they are from being right. */
interface Found<Kind> {
  kind: Kind
  codes: readonly string[]
  gap: number
}

/** Two values that may not even be equal are wrong by a little then. */
const HAIR = 0.001

/** The first of the two has to be less, by `by` at least. */
function disorder<Kind>(kind: Kind, values: Values, [low, high]: readonly [string, string], by = HAIR): Found<Kind>[] {
  const gap = (values[low] ?? 0) + by - (values[high] ?? 0)
  return gap > 0 ? [{ kind, codes: [low, high], gap }] : []
}

const loadCurveProblems = (values: Values): Found<LoadCurveProblem>[] => [
  ...LOAD_POINTS.slice(1).flatMap(({ frequency }, at) =>
    disorder<LoadCurveProblem>('frequency-order', values, [LOAD_POINTS[at]!.frequency, frequency]),
  ),
  ...LOAD_POINTS.flatMap(({ low, high }) => disorder<LoadCurveProblem>('torque-order', values, [low, high])),
]

export const loadCurveProblem = (values: Values) => loadCurveProblems(values)[0]?.kind ?? null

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

function pumpProblems(given: Values): Found<PumpProblem>[] {
  if (!((given['8123'] ?? 0) > 0)) return []
  const values = { 2007: 0, 2008: 50, 8109: 50, 8110: 50, 8111: 50, 8112: 25, 8113: 25, 8114: 25, ...given }
  const found: Found<PumpProblem>[] = []
  const lowest = values['2007']
  if (lowest < 0) found.push({ kind: 'pfc-negative-min-frequency', codes: ['2007'], gap: -lowest })
  const missing = Math.round(given['8117'] ?? 1) - pumpRelays(values).length
  if (missing > 0)
    found.push({ kind: 'pfc-insufficient-relays', codes: ['8117', '1401', '1402', '1403'], gap: missing })
  for (const at of [0, 1, 2]) {
    const [start, low] = [String(8109 + at), String(8112 + at)]
    found.push(
      ...disorder<PumpProblem>('pfc-start-low-order', values, [low, start]),
      ...disorder<PumpProblem>('pfc-start-above-maximum', values, [start, '2008'], 1),
      ...disorder<PumpProblem>('pfc-low-below-minimum', values, ['2007', low], 1),
    )
  }
  return found
}

/** Settings of the pumps with which the drive trips. */
const PUMP_FAULTS: Partial<Record<PumpProblem, string>> = {
  'pfc-negative-min-frequency': 'F1001',
  'pfc-insufficient-relays': 'F1012',
}
const worstPumpProblem = (values: Values) => pumpProblems(values).find(({ kind }) => PUMP_FAULTS[kind])?.kind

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

const invertedLimits = ([low, high]: readonly string[]) =>
  problem(
    'limits',
    'limits',
    `${low} > ${high}`,
    `MINIMUM CANNOT EXCEED MAXIMUM: ${low}, ${high}`,
    `下限不能大于上限：${low}、${high}`,
  )

function problemsOf(values: Values, code: string): (Found<string> & { told: Problem })[] {
  const pair = (low: number) => [String(low), String(low + 1)] as const
  // Another sensor brings limits of its own.
  const setsSensor = code === '3503' || code === '3504'
  const sensor = setsSensor && (values['3501'] ?? 0) <= 4 ? disorder('sensor', values, pair(3503), 0) : []
  return [
    ...[...loadCurveProblems(values), ...pumpProblems(values)].map((found) => ({ ...found, told: TEXTS[found.kind] })),
    ...sensor.map((found) => ({ ...found, told: SENSOR })),
    ...LOWER_LIMITS.flatMap((low) => disorder('limits', values, pair(low), 0)).map((found) => ({
      ...found,
      told: invertedLimits(found.codes),
    })),
  ]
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
 * Why a value can't be saved. What was wrong before, by a macro for instance, holds up no other parameter; those that are
 * wrong have to come nearer to each other.
 */
export function editProblem(values: Values, code: string, value: number, surface: 'body' | 'dialog'): Problem | null {
  const idOf = ({ kind, codes }: Found<string>) => [kind, ...codes].join()
  const before = new Map(problemsOf(values, code).map((found) => [idOf(found), found.gap]))
  const refusals = problemsOf({ ...values, [code]: value }, code).filter((found) => {
    const known = before.get(idOf(found)) ?? 0
    return found.codes.includes(code) ? found.gap >= known : found.gap > known
  })
  const order = ORDER[surface]
  return refusals.map(({ told }) => told).sort((a, b) => order.indexOf(a.group) - order.indexOf(b.group))[0] ?? null
}
