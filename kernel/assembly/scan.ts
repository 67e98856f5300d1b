import { flow } from './logic'
import { Action, Branch, firstRung, Rung } from './program'
import { advancePulses } from './pulses'
import { refreshClock, refreshSpecials } from './specials'
import { passTime } from './state'
import { moveSteps } from './steps'
import { advanceFastTimers } from './timers'

/** No scan takes longer than an hour, so that sums of time stay within their 64 bits. */
const MAX_SCAN_MS: u32 = 3_600_000

let fresh = true

/** The next scan is the first one of its program. */
export function expectFirstScan(): void {
  fresh = true
}

/** `now`: seconds since 1970 UTC. */
export function scan(ms: u32, now: u32): void {
  const time = min(ms, MAX_SCAN_MS)
  passTime(time, fresh)
  advancePulses(time)
  fresh = false
  refreshSpecials(time)
  refreshClock(now)
  advanceFastTimers()
  for (let rung: Rung | null = firstRung; rung; rung = rung!.next) runRung(rung)
  moveSteps()
}

function runRung(rung: Rung): void {
  const from = rung.from
  const start = from ? (rung.fromRight ? from.powerOut : from.powerIn) : true
  const condition = rung.condition
  rung.power = condition ? flow(condition, start) : start
  // Side inputs start at the left rail; one without a contact is an open wire.
  for (let branch: Branch | null = rung.branches; branch; branch = branch!.next) {
    if (!branch.sideInput) continue
    const contacts = branch.condition
    branch.power = contacts ? flow(contacts, true) : false
  }
  run(rung.actions, rung.power)
  for (let branch: Branch | null = rung.firstBranch; branch; branch = branch!.then) {
    const junction = branch.junction
    const parent = branch.parent
    const power = junction ? junction.powerOut : parent ? parent.power : rung.power
    const extra = branch.condition
    branch.power = extra ? flow(extra, power) : power
    run(branch.actions, branch.power)
  }
}

function run(actions: Action | null, power: bool): void {
  for (let action: Action | null = actions; action; action = action!.next) {
    call_indirect<void>(action.code, action, power)
  }
}
