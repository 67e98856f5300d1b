// A Siemens pulse output is set up in special memory. The setup is written as MOV instructions, which people then see
// and can change like any other.
import { makeMoveConst } from './defaults.ts'
import { makeNodeId } from './ids.ts'
import { hasPinInputs } from './instructions/index.ts'
import { topLevelNodes } from './logic-tree.ts'
import { clampInt } from './operands.ts'
import { allActions, findRung, isPinInputBranch, updateRungById } from './rungs.ts'
import type { DataType, LadderAction, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

export interface PulseOutputSetup {
  mode: 'pto' | 'pwm'
  channel?: number
  /** Pulses a second, and how many of them. */
  frequency?: number
  pulseCount?: number
  /** In ms, or in µs when `timebaseMs` is false. */
  period?: number
  pulseWidth?: number
  timebaseMs?: boolean
}

/** Numbers of the special memory that belongs to Q0.0, Q0.1 and Q0.3. */
export const PULSE_CHANNELS = [
  { control: 67, cycle: 68, width: 70, count: 72 },
  { control: 77, cycle: 78, width: 80, count: 82 },
  { control: 567, cycle: 568, width: 570, count: 572 },
] as const
type PulseChannel = (typeof PULSE_CHANNELS)[number]

const CONTROL = { pto: 197, pwmMs: 139, pwmUs: 131 }

type Move = [dataType: DataType, value: number, target: string]

/** The control byte first. */
function setupMoves(setup: PulseOutputSetup, channel: PulseChannel): Move[] {
  if (setup.mode === 'pto') {
    return [
      ['byte', CONTROL.pto, `SMB${channel.control}`],
      ['word', clampInt(setup.frequency ?? 1000, 1, 65535), `SMW${channel.cycle}`],
      ['dword', clampInt(setup.pulseCount ?? 100, 1, 2147483647), `SMD${channel.count}`],
    ]
  }
  return [
    ['byte', setup.timebaseMs === false ? CONTROL.pwmUs : CONTROL.pwmMs, `SMB${channel.control}`],
    ['word', clampInt(setup.period ?? 1000, 2, 65535), `SMW${channel.cycle}`],
    ['word', clampInt(setup.pulseWidth ?? 500, 0, 65535), `SMW${channel.width}`],
  ]
}

/** Setting up again replaces what an earlier setup of the channel wrote: it would run later and win. */
function isEarlierSetup(action: LadderAction, channel: PulseChannel): boolean {
  const { control, cycle, width, count } = channel
  const targets = [`SMB${control}`, `SMW${cycle}`, `SMW${width}`, `SMD${count}`]
  return action.type === 'mov' && typeof action.target === 'string' && targets.includes(action.target)
}

function withSetup(rung: LadderRung, pls: LadderAction, setup: PulseOutputSetup, channel: PulseChannel): LadderRung {
  const moves = setupMoves(setup, channel).map(([dataType, value, target]) =>
    makeMoveConst(makeNodeId('mov', rung.id), dataType, value, target),
  )
  const rest = (actions: LadderAction[]) =>
    actions.filter((action) => action !== pls && !isEarlierSetup(action, channel))
  const branches = rung.outputBranches ?? []
  const junctionNodeId = (topLevelNodes(rung.condition).at(-1) ?? rung.condition).id

  // A branch with contacts of its own, or from elsewhere, decides when the pulses run. The setup joins them there.
  const gate = branches.find(
    ({ actions, extraCondition, ...branch }) =>
      actions.includes(pls) && (extraCondition || (branch.junctionNodeId ?? junctionNodeId) !== junctionNodeId),
  )
  const others = rest(rung.actions)
  // Side inputs reach only boxes at the end of the rung itself, so such a box stays there.
  const stay = others.length > 0 && (gate || others.some(({ type }) => hasPinInputs(type, 'siemens')))
  const actions = stay ? others : moves.slice(0, 1)
  const later = [...moves, ...others, pls].filter((action) => !actions.includes(action))

  const kept = branches
    .map((branch) => ({ ...branch, actions: [...rest(branch.actions), ...(branch === gate ? later : [])] }))
    .filter(
      (branch) =>
        isPinInputBranch(branch) ||
        branch.actions.length > 0 ||
        branches.some((other) => other.parentBranchId === branch.id),
    )
  const added: LadderOutputBranch[] = later.map((action) => ({
    id: makeNodeId('ob', rung.id),
    junctionNodeId,
    actions: [action],
  }))
  return { ...rung, actions, outputBranches: gate ? kept : [...kept, ...added] }
}

/** The document itself when there is no such PLS or channel. */
export function applyPulseOutputSetup(
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  setup: PulseOutputSetup,
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  const pls = rung && allActions(rung).find((action) => action.id === actionId && action.type === 'pls')
  const channel = PULSE_CHANNELS[setup.channel ?? pls?.channel ?? 0]
  if (!rung || !pls || !channel) return document
  return updateRungById(document, rungId, () => withSetup(rung, pls, setup, channel))
}
