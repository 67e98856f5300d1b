/*
 * Cuts the move of one device into the steps that show it. The phases, their wording and the
 * symbol roles to highlight are chosen first, from the contacts the device's own symbols have and
 * from its coil or delay state. Each choice then becomes a step whose patch holds the device as it
 * stands in that phase. For coil and delay moves the record passed in must already carry the final
 * state, since the direction is read from it and a step without a phase shows it as it is.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRole } from '#catalogue/symbols/record.ts'
import { withContacts } from '#view/schematic/circuit/device-updates.ts'
import type { RendererPatch } from '#view/schematic/circuit/patch.ts'
import type { DebugPhase, DeviceState } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { deviceLabel } from './describe.ts'
import { emptyPatch, type Step } from './frame.ts'
import type { SceneIndex } from './solve.ts'

/** What a phase says about the coil and the timed output. */
const PHASE_STATES: { [Phase in DebugPhase]?: Partial<DeviceState> } = {
  coil_on_only: { coilEnergized: true },
  coil_on_nc_open: { coilEnergized: true },
  coil_on_no_close: { coilEnergized: true },
  coil_off_no_open: { coilEnergized: false },
  delay_on_nc_open: { delayedEnergized: true },
  delay_on_no_close: { delayedEnergized: true },
  delay_off_no_open: { delayedEnergized: false },
}

/** The device as it is at a moment of its change-over; with no phase, as it ends. */
export const withState = (device: DeviceRecord, change: Partial<DeviceState>): DeviceRecord => ({
  ...device,
  state: withContacts(device, { ...device.state, ...change }),
})

/** Moves one device and what its coils show. */
export function devicePatch(device: DeviceRecord, index: SceneIndex): RendererPatch {
  const energized = device.state.coilEnergized
  const coils = index.symbolsOf(device.deviceId).filter(({ symbolType }) => SYMBOLS[symbolType].load === 'coil')
  // Pins stay empty, so a device step moves contacts and coils but leaves the power on the sheet
  // as the steps before it set it.
  return { ...emptyPatch(), devices: [device], loadResults: new Map(coils.map(({ id }) => [id, { energized }])) }
}

/** Ids of the device's symbols with these roles; of all of them when none has one. */
function involved(index: SceneIndex, deviceId: string, roles: readonly SymbolRole[]): string[] {
  const symbols = index.symbolsOf(deviceId)
  const wanted = symbols.filter(({ symbolType }) => roles.includes(SYMBOLS[symbolType].role))
  // The fallback keeps a step from highlighting nothing: a device drawn without a coil symbol
  // lights up whole when its coil step shows. The list is empty only if the device has no symbols
  // at all.
  return (wanted.length > 0 ? wanted : symbols).map(({ id }) => id)
}

interface PhaseStep {
  /**
   * Null stands for the end of the move: no phase overrides the coil or delay state of the record.
   */
  phase: DebugPhase | null
  text: string
  roles: SymbolRole[]
}

function deviceStep(device: DeviceRecord, index: SceneIndex, { phase, text, roles }: PhaseStep, id: string): Step {
  // A phase without an entry in PHASE_STATES, such as coil_off_delay_hold, sets only debugPhase
  // and keeps the other values of the record.
  const shown = withState(device, { debugPhase: phase, ...(phase && PHASE_STATES[phase]) })
  return {
    id: `${device.deviceId}:${id}`,
    title: deviceLabel(device),
    detail: `${deviceLabel(device)} ${text}`,
    kind: 'device_phase',
    affectedSymbolIds: involved(index, device.deviceId, roles),
    affectedDeviceIds: [device.deviceId],
    patch: devicePatch(shown, index),
  }
}

/** A coil pulls in or drops out, and its contacts follow in the order in which they move. */
export function coilSteps(device: DeviceRecord, index: SceneIndex, holdsDelay: boolean, number: number): Step[] {
  const { contacts, isValve } = index.steppingOf(device)
  const [main, no, nc] = (['device.mainClosed', 'device.noClosed', 'device.ncClosed'] as const).map((when) =>
    contacts.has(when),
  )
  const coil = isValve ? '电磁阀' : '线圈'
  const steps: PhaseStep[] = []
  // A hand has moved its contacts already.
  if (device.state.manualState)
    steps.push({ phase: null, text: `${coil}${device.state.coilEnergized ? '得电' : '失电'}`, roles: ['coil'] })
  else if (device.state.coilEnergized) {
    // With all three kinds of contact and number 3, the ids end in coil_on_nc_open:3,
    // coil_on_no_close:4 and stable:5. The first step also names the coil, so the coil gets one of
    // its own only when there is no normally closed contact to open.
    if (nc) steps.push({ phase: 'coil_on_nc_open', text: '线圈得电，常闭触点先断开', roles: ['coil', 'nc'] })
    else if (no) steps.push({ phase: 'coil_on_only', text: `${coil}得电`, roles: ['coil'] })
    if (no) steps.push({ phase: 'coil_on_no_close', text: '常开触点后闭合', roles: ['no'] })
    if (main)
      steps.push(
        no || nc
          ? { phase: null, text: '主触点闭合', roles: ['main'] }
          : { phase: null, text: `${coil}得电，主触点闭合`, roles: ['coil', 'main'] },
      )
    else if (!no && !nc) steps.push({ phase: null, text: `${coil}得电`, roles: ['coil'] })
  } else {
    // Normally open and main contacts drop out together, so they share one step and one text;
    // without either the string is empty and the step is left out.
    const opening = [no && '常开触点', main && '主触点'].filter(Boolean).join('与')
    if (opening)
      steps.push({
        phase: 'coil_off_no_open',
        text: `线圈失电，${opening}先断开`,
        roles: ['coil', ...(no ? (['no'] as const) : []), ...(main ? (['main'] as const) : [])],
      })
    // The hold step is reached only without a normally closed contact; it may follow the opening
    // step or stand alone.
    if (nc) steps.push({ phase: null, text: '常闭触点后闭合', roles: ['nc'] })
    else if (holdsDelay) steps.push({ phase: 'coil_off_delay_hold', text: `${coil}失电`, roles: ['coil'] })
    else if (!opening) steps.push({ phase: null, text: `${coil}失电`, roles: ['coil'] })
  }
  return steps.map((step, i) => deviceStep(device, index, step, `${step.phase ?? 'stable'}:${number + i}`))
}

/** The timed contacts of a timer move, the closed one first. */
export function delaySteps(device: DeviceRecord, index: SceneIndex, number: number): Step[] {
  const { contacts } = index.steppingOf(device)
  const word = device.deviceType === 'off_delay_timer' ? '断电延时' : '通电延时'
  const no = contacts.has('device.timeDelayNoClosed')
  const nc = contacts.has('device.timeDelayNcClosed')
  // In both directions the contact that opens comes before the one that closes, so the pair is
  // never shown closed together. A contact the device lacks leaves false in its place.
  const steps: (PhaseStep | false)[] = device.state.delayedEnergized
    ? [
        nc && { phase: 'delay_on_nc_open', text: `${word}常闭触点断开`, roles: ['time_delay_nc'] },
        no && { phase: 'delay_on_no_close', text: `${word}常开触点闭合`, roles: ['time_delay_no'] },
      ]
    : [
        no && { phase: 'delay_off_no_open', text: `${word}常开触点断开`, roles: ['time_delay_no'] },
        nc && { phase: null, text: `${word}常闭触点闭合`, roles: ['time_delay_nc'] },
      ]
  // Filtering comes before numbering, so a lone normally open contact with number 2 gets 2, not 3.
  return steps
    .filter((step) => step !== false)
    .map((step, i) => deviceStep(device, index, step, `${step.phase ?? 'delay-stable'}:${number + i}`))
}

/** The clock of a timer has run out; its contacts have not moved yet. */
export function elapsedStep(device: DeviceRecord, index: SceneIndex, number: number): Step {
  const step = deviceStep(
    device,
    index,
    { phase: 'timer_elapsed', text: '计时结束', roles: ['coil'] },
    `timer-elapsed:${number}`,
  )
  // The sequence builder looks for a blocker only if every step is an input action. Counted as
  // one, a clock that runs out without any effect can still get a note saying why.
  return { ...step, kind: 'input_action' }
}
