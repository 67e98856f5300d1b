import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { Contact } from '#catalogue/symbols/record.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { converterOutputs } from '#view/schematic/circuit/loads.ts'
import type { Net } from '#view/schematic/circuit/net.ts'
import { kindsIn } from '#view/schematic/circuit/power-sets.ts'
import { sheetInput } from '#view/schematic/circuit/sheet.ts'
import { type SolverInput, settleCircuit, wireCircuit } from '#view/schematic/circuit/simulate.ts'
import { createDefaultDeviceState, type DeviceState, hasCoil, isBreaker } from '#view/schematic/model/device-state.ts'
import { isButton, isMomentary } from '#view/schematic/symbols/hands.ts'
import type { CheckContext } from './context.ts'
import { isThreePhasePower } from './supply.ts'

/** Of a sheet with more buttons none is tried: the user waits for the answer. */
export const MOST_BUTTONS = 12

/** Devices by id. */
type States = ReadonlyMap<string, Partial<DeviceState>>

/**
 * Tries the circuit's buttons with its breakers closed, and leaves the sheet as it is. `isHandingOver`: in the moment in
 * which a timer changes over, when what it has released still sticks and what it starts has pulled in.
 */
export function openTrial(context: CheckContext, isHandingOver = false) {
  const input = switchedOn(context)
  const circuit = wireCircuit(withoutIdleParts(isHandingOver ? withTimersClosed(input) : input))
  const rest = statesAtRest(context)
  return {
    /** What comes of it when these buttons are held, and no others. */
    push(pressed: readonly string[], before: States = rest) {
      const moved = Array.from(before, ([id, state]) => {
        const manualState = pressed.includes(id) || rest.get(id)?.manualState
        return [id, { ...state, manualState }] as const
      })
      return settleCircuit(
        circuit,
        ({ stable, devices }, { net }) => ({
          isShort: stable && net.conflicts().length > 0,
          phasesAt: phasesOn(net),
          /** Those whose coils are fed. */
          closed: new Set([...devices].flatMap(([id, { state }]) => (state.coilEnergized ? [id] : []))),
          states: new Map(Array.from(devices, ([id, { state }]) => [id, { ...state, debugPhase: null }] as const)),
        }),
        { deviceStateOverrides: new Map(moved) },
      )
    },
  }
}

/** Of the net as it is now. */
function phasesOn({ pinIds, powers }: Net) {
  const carried = powers.slice()
  return (pins: readonly string[]) =>
    kindsIn(pins.reduce((set, id) => set | carried[pinIds.indexOf(id)]!, 0)).filter(isThreePhasePower)
}

/** The devices of push buttons that close something, or of those that only open something. */
export const findButtons = (context: CheckContext, closes: boolean): string[] =>
  context.devices
    .filter(({ deviceId }) => {
      const symbols = context.membersOf(deviceId)
      return (
        symbols.some(isButton) &&
        symbols.some((symbol) => contactsOf(symbol).some(({ when }) => when === 'device.noClosed')) === closes
      )
    })
    .map(({ deviceId }) => deviceId)

/** The circuit with its breakers closed. */
function switchedOn({ sheet }: CheckContext): SolverInput {
  const input = sheetInput(sheet)
  const symbols = input.symbols.map((symbol) => {
    const { guard, positions } = SYMBOLS[symbol.symbolType]
    if (!guard || !positions) return symbol
    return { ...symbol, conductors: contactsOf({ symbolType: symbol.symbolType, switchState: 'on' }) }
  })
  return { ...input, symbols }
}

const isTimed = ({ when }: Contact) => when === 'device.timeDelayNoClosed' || when === 'device.timeDelayNcClosed'

const withTimersClosed = (input: SolverInput): SolverInput => ({
  ...input,
  symbols: input.symbols.map((symbol) => ({
    ...symbol,
    conductors: symbol.conductors.map((contact) =>
      isTimed(contact) ? { from: contact.from, to: contact.to } : contact,
    ),
  })),
})

/** The same for the contactors, and solved the sooner: lamps and motors switch nothing, and wires end where they lead. */
function withoutIdleParts({ devices, symbols, lines }: SolverInput): SolverInput {
  const working = symbols.filter(
    ({ conductors, originPower, load }) =>
      conductors.length > 0 || originPower || load === 'coil' || converterOutputs(load, null).length > 0,
  )
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  const ends = new Map<string, string>()
  const wires = working
    .flatMap(({ pinIds }) => pinIds)
    .flatMap((id) => {
      const startPinId = ends.get(find(id))
      if (startPinId === undefined) ends.set(find(id), id)
      return startPinId === undefined ? [] : [{ id, startPinId, endPinId: id }]
    })
  return { devices, symbols: working, lines: wires }
}

/** Nothing has pulled in yet, nobody holds a button, and the breakers are closed. Other switches stay as they are. */
const statesAtRest = ({ devices, sheet }: CheckContext): States =>
  new Map(
    devices.map(({ deviceId, deviceType, members, state }) => {
      const isLetGo = hasCoil(deviceType) || members.some((id) => isMomentary(sheet.symbols.get(id)!))
      const manualState = isBreaker(deviceType) || (state.manualState && !isLetGo)
      return [deviceId, { ...createDefaultDeviceState(), delayedEnergized: false, manualState }]
    }),
  )
