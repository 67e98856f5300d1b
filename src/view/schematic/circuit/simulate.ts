import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LoadKind, PowerKind } from '#catalogue/symbols/record.ts'
import { type DeviceState, fillDeviceStateDefaults } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord, SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { contactsOf } from './contacts.ts'
import { type SolvedDevice, type TimerActions, updateDevice, withContacts } from './device-updates.ts'
import { isSameResult, type LoadResult, type LoadResults } from './load-result.ts'
import { evaluateLoad } from './loads.ts'
import { Net, type NetLine, type NetSymbol } from './net.ts'
import { kindsIn, setOf } from './power-sets.ts'
import { answerInTurn, findRivals, NO_RIVALS, type Rivals, secondLimit } from './rivals.ts'
import { feedOutputs, type PlacedLoad, startConverters } from './start-converters.ts'

/** A circuit that still changes after so many passes counts as unsettled. */
export const SETTLE_LIMIT = 12
export const UNSETTLED = '回路未稳定，请检查自锁/互锁'

export interface SolverSymbol extends NetSymbol, Pick<SymbolJson, 'id' | 'tagName' | 'displayTag' | 'originPower'> {
  load?: LoadKind
}

export interface SolverLine extends NetLine {
  id: string
}

export interface SolvedPin {
  id: string
  symbolId: string
  /** What the pin feeds, also as the output of a converter. */
  originPower: PowerKind | null
  powerSet: readonly PowerKind[]
}

/** A circuit without its drawing. The result of a solve is one, too. */
export interface SolverInput {
  devices: readonly DeviceRecord[]
  symbols: readonly SolverSymbol[]
  lines: readonly SolverLine[]
  /** As an earlier solve left them, in the order of the symbols and of their `pinIds`. */
  pins?: readonly SolvedPin[]
}

export interface SolverOptions {
  /** What the loads did when the circuit last stood still. */
  initialLoadResults?: LoadResults
  deviceStateOverrides?: ReadonlyMap<string, Partial<DeviceState>>
  timerActions?: TimerActions
  /** Sees the circuit as it was after every pass. */
  onPass?: (pass: Pass) => void
}

export interface Pass {
  /** Devices by id, after they answered. */
  states: ReadonlyMap<string, DeviceState>
  loadResults: LoadResults
}

export interface PowerConflict {
  pinId: string
  symbolId: string
  powers: readonly PowerKind[]
}

export interface SolverResult extends SolverInput {
  stable: boolean
  iterations: number
  pins: readonly SolvedPin[]
  loadResults: LoadResults
  powerConflicts: PowerConflict[]
}

export const toSimulationInput = (scene: Pick<SceneJson, 'devices' | 'symbols' | 'lines'>): SolverInput => ({
  devices: scene.devices,
  lines: scene.lines,
  symbols: scene.symbols.map((symbol) => {
    const { id, symbolType, deviceId, deviceType, tagName, displayTag, pinIds, originPower } = symbol
    const { load } = SYMBOLS[symbolType]
    const device = { deviceId, deviceType, tagName, displayTag }
    return { id, symbolType, ...device, pinIds, originPower, load, conductors: contactsOf(symbol) }
  }),
})

/** Lets a circuit run until it settles. Changes nothing that it is given. */
export const simulateSchema = (input: SolverInput, options?: SolverOptions): SolverResult =>
  settleCircuit(wireCircuit(input), describe, options)

/** What stays the same however often a circuit is solved: most of the work is to find out what is joined to what. */
export interface WiredCircuit {
  input: SolverInput
  net: Net
  loads: readonly (PlacedLoad & { deviceId?: string })[]
}

export function wireCircuit(input: SolverInput): WiredCircuit {
  const { symbols, lines } = input
  const net = new Net(symbols, lines)
  symbols.forEach(({ originPower, pinIds }, i) => {
    if (originPower) for (const pin of pinIds.keys()) net.feed(net.firstPins[i]! + pin, originPower)
  })
  const loads = symbols.flatMap(({ id, deviceId, load }, i) =>
    load ? [{ id, deviceId, load, firstPin: net.firstPins[i]!, at: net.terminals(i) }] : [],
  )
  return { input, net, loads }
}

/** `read` takes what is wanted from the settled circuit, before the next solve changes it. */
export function settleCircuit<Answer>(
  circuit: WiredCircuit,
  read: (run: Run, circuit: WiredCircuit) => Answer,
  options: SolverOptions = {},
): Answer {
  let run = settle(circuit, options, NO_RIVALS, SETTLE_LIMIT)
  let answer = read(run, circuit)
  if (!run.stable) {
    const rivals = findRivals(run.swings)
    const second = settle(circuit, options, rivals, secondLimit(rivals))
    if (second.stable) {
      run = second
      answer = read(second, circuit)
    }
  }
  for (const pass of run.passes) options.onPass?.(pass)
  return answer
}

interface Run {
  stable: boolean
  iterations: number
  devices: ReadonlyMap<string, SolvedDevice>
  loadResults: LoadResults
  passes: Pass[]
  /** The device of each coil that changed, each time. */
  swings: string[]
}

function settle({ input, net, loads }: WiredCircuit, options: SolverOptions, rivals: Rivals, limit: number): Run {
  const { timerActions = new Map(), deviceStateOverrides } = options
  const passes: Pass[] = []
  const swings: string[] = []

  const devices = new Map<string, SolvedDevice>()
  for (const record of input.devices) {
    const state = { ...fillDeviceStateDefaults(record.state), ...deviceStateOverrides?.get(record.deviceId) }
    devices.set(record.deviceId, { record, state: withContacts(record, state), held: false })
  }

  net.powers.fill(0)
  input.pins?.forEach(({ powerSet }, pin) => {
    net.powers[pin] = setOf(powerSet)
  })

  const followDevices = () =>
    net.setContacts((deviceId) => (deviceId === undefined ? undefined : devices.get(deviceId)?.state))
  followDevices()
  let loadResults = startConverters(net, loads, options.initialLoadResults ?? new Map())
  let stable = false
  let iterations = 0
  while (!stable && iterations < limit) {
    iterations++
    feedOutputs(net, loads, loadResults)
    followDevices()
    stable = !net.propagate()

    const results = new Map<string, LoadResult>()
    const fed = new Set<string>()
    for (const { id, deviceId, load, at } of loads) {
      const result = evaluateLoad(load, at, 'solver')
      if (stable && !isSameResult(result, loadResults.get(id))) stable = false
      results.set(id, result)
      if (load === 'coil' && deviceId && result.energized) fed.add(deviceId)
    }
    loadResults = results

    const answer = (device: SolvedDevice) => {
      const { deviceId } = device.record
      const { coilEnergized } = device.state
      const moved = updateDevice(device, fed.has(deviceId), timerActions.get(deviceId))
      if (coilEnergized !== device.state.coilEnergized) swings.push(deviceId)
      return moved
    }
    if (answerInTurn(devices.values(), ({ record }) => record, rivals, answer)) stable = false
    if (options.onPass) passes.push({ states: statesOf(devices), loadResults })
  }

  return { stable, iterations, devices, loadResults, passes, swings }
}

function describe({ stable, iterations, devices, loadResults }: Run, { input, net }: WiredCircuit): SolverResult {
  const { symbols, lines } = input
  const owners = symbols.flatMap(({ id, pinIds }) => pinIds.map(() => id))
  return {
    stable,
    iterations,
    // What chatters never gets beyond the phase that this solve holds it in: nobody else would end it.
    devices: Array.from(devices.values(), ({ record, state, held }) => ({
      ...record,
      state: held ? withContacts(record, { ...state, debugPhase: null }) : state,
    })),
    symbols,
    lines,
    pins: net.pinIds.map((id, pin) => ({
      id,
      symbolId: owners[pin]!,
      originPower: kindsIn(net.origins[pin]!)[0] ?? null,
      powerSet: kindsIn(net.powers[pin]!),
    })),
    loadResults,
    powerConflicts: net.conflicts().map((pin) => ({
      pinId: net.pinIds[pin]!,
      symbolId: owners[pin]!,
      powers: kindsIn(net.powers[pin]!),
    })),
  }
}

const statesOf = (devices: ReadonlyMap<string, SolvedDevice>) =>
  new Map(Array.from(devices, ([id, { state }]) => [id, state]))

/** Solves a stored scene as it stands. */
export const simulateScene = (scene: SceneJson, options?: SolverOptions) =>
  simulateSchema(toSimulationInput(scene), options)
