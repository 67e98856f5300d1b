/*
 * Brings the circuit drawn on a sheet to rest by repeating one pass: spread the powers over wires
 * and closed contacts, judge the loads by them, then let devices with coils follow. The net is
 * built once from the sheet, and pin powers, load results and device states on the sheet carry
 * what one pass leaves to the next. If the first attempt doesn't settle, the sheet goes back to
 * its start and a second one runs with the rivals found among the devices that moved. Each pass
 * gathers in `Dirty` what to draw again.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SchemaDeviceModel } from '#view/schematic/model/device-model.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import { hasPowerConflict } from '#view/schematic/model/powers.ts'
import { isSameResult, type LoadResult } from './load-result.ts'
import { evaluateLoad } from './loads.ts'
import { Net } from './net.ts'
import { kindsIn, setOf } from './power-sets.ts'
import { answerInTurn, findRivals, NO_RIVALS, type Rivals, secondLimit } from './rivals.ts'
import {
  applyLoadResult,
  type LiveSheet,
  type LiveSymbol,
  rememberCircuit,
  sheetContacts,
  sheetLoadResults,
} from './sheet.ts'
import { SETTLE_LIMIT } from './simulate.ts'
import { type PlacedLoad, startConverters } from './start-converters.ts'

/** What looks different after a pass. */
export interface Dirty {
  symbolIds: Set<string>
  lineIds: Set<string>
}

export interface LiveRun {
  /**
   * False when the limit of passes ran out while something was still changing.
   */
  stable: boolean
  changed: boolean
}

const nothing = (): Dirty => ({ symbolIds: new Set(), lineIds: new Set() })

/**
 * Runs the circuit on the sheet itself, pass by pass, each of which may be drawn. The solver's twin: it takes over
 * when a scene holds what the solver can't judge.
 */
export function runLiveCircuit(sheet: LiveSheet, afterPass: (dirty: Dirty) => void = () => {}): LiveRun {
  const circuit = new LiveCircuit(sheet)
  circuit.startConverters()
  // Remembered after the converters have started, so that the second attempt begins with their
  // results in place.
  const goBack = rememberCircuit(sheet)
  const swings: string[] = []
  const settle = (rivals: Rivals, limit: number): LiveRun => {
    let changed = false
    for (let pass = 1; pass <= limit; pass++) {
      const dirty = nothing()
      circuit.propagate(dirty)
      const fed = circuit.evaluateLoads(dirty)
      const moved = circuit.moveDevices(fed, dirty, rivals, swings)
      afterPass(dirty)
      // A move or a new load result acts on the powers in the next pass, so rest needs a pass that
      // finds nothing to change. A relay picks up in pass 1, its contact lights a lamp in pass 2,
      // and pass 3 is the quiet one.
      if (!moved && dirty.symbolIds.size === 0) return { stable: true, changed: changed || dirty.lineIds.size > 0 }
      changed = true
    }
    return { stable: false, changed: true }
  }
  const first = settle(NO_RIVALS, SETTLE_LIMIT)
  if (first.stable) return first
  goBack()
  const rivals = findRivals(swings)
  // Going back alters the sheet without marking anything dirty, so even a second attempt that is
  // quiet from its first pass counts as a change.
  return { ...settle(rivals, secondLimit(rivals)), changed: true }
}

/** Spreads the powers anew over contacts that something else has moved. */
export function propagatePower(sheet: LiveSheet): Dirty {
  const dirty = nothing()
  new LiveCircuit(sheet).propagate(dirty)
  return dirty
}

class LiveCircuit {
  private readonly sheet: LiveSheet
  private readonly loads: PlacedLoad[]
  private readonly pins: SchemPin[]
  private readonly net: Net

  constructor(sheet: LiveSheet) {
    this.sheet = sheet
    const symbols = [...sheet.symbols.values()]
    // The index in this list is the pin's number in the net, which `readSheet` and `propagate`
    // rely on. With symbols of 2 and 3 pins, index 3 is the second pin of the second symbol in
    // both.
    this.pins = symbols.flatMap(({ pinList }) => pinList)
    this.net = new Net(
      symbols.map((symbol) => ({
        symbolType: symbol.symbolType,
        deviceId: symbol.deviceId,
        deviceType: symbol.deviceType,
        pinIds: symbol.pinList.map(({ id }) => id),
        conductors: sheetContacts(symbol),
      })),
      [...sheet.lineManager.getAll()],
    )
    // `i` must count symbols without a load too, as the net goes by the place in the full list.
    // The terminals look into the net at each call, so making them once is enough.
    this.loads = symbols.flatMap(({ id, symbolType }, i) => {
      const { load } = SYMBOLS[symbolType]
      return load ? [{ id, load, firstPin: this.net.firstPins[i]!, at: this.net.terminals(i) }] : []
    })
  }

  startConverters() {
    this.readSheet()
    const results = startConverters(this.net, this.loads, sheetLoadResults(this.sheet))
    for (const { id } of this.loads) {
      const symbol = this.sheet.symbols.get(id)!
      if (!symbol.loadResult && results.has(id)) applyLoadResult(symbol, results.get(id)!)
    }
  }

  /**
   * Sources and contact states must both be in the net before it spreads anything. Reading them
   * anew lets the moves of one pass count in the next.
   */
  private readSheet() {
    this.pins.forEach((pin, i) => {
      this.net.feed(i, pin.originPower)
    })
    this.net.setContacts(this.sheet.deviceRegistry.getState)
  }

  propagate(dirty: Dirty) {
    const { net, pins } = this
    this.readSheet()
    net.propagate()
    pins.forEach((pin, i) => {
      const set = net.powers[i]!
      const tolerated = net.isTolerated(i)
      // Marking unchanged pins would keep `settle` from ever finding a quiet pass.
      if (setOf(pin.powerSet) === set && pin.allowPowerConflict === tolerated) return
      pin.setPowerSet(kindsIn(set))
      pin.allowPowerConflict = tolerated
      dirty.symbolIds.add(pin.symbolId)
      for (const id of pin.lines) dirty.lineIds.add(id)
    })
  }

  /** The devices whose coil is fed. Every load is judged by the same powers before any result is applied. */
  evaluateLoads(dirty: Dirty): Set<string> {
    const fed = new Set<string>()
    const results: [LiveSymbol, LoadResult][] = []
    for (const { id, load, at } of this.loads) {
      const symbol = this.sheet.symbols.get(id)!
      const result = evaluateLoad(load, at, 'sheet')
      // Coils with an unchanged result count as well, because `moveDevices` releases a device that
      // is missing from this set. If a device has several coils, one fed coil is enough.
      if (load === 'coil' && symbol.deviceId && result.energized) fed.add(symbol.deviceId)
      if (!isSameResult(result, symbol.loadResult)) results.push([symbol, result])
    }
    for (const [symbol, result] of results) {
      applyLoadResult(symbol, result)
      markSymbol(symbol, dirty)
    }
    return fed
  }

  /** Appends every device that moves to the list. */
  moveDevices(fed: ReadonlySet<string>, dirty: Dirty, rivals: Rivals, swings: string[]): boolean {
    const models = this.sheet.deviceRegistry.getAllControllers().filter(({ deviceType }) => hasCoil(deviceType))
    const answer = (model: SchemaDeviceModel) => {
      if (!model.setCoilEnergized(fed.has(model.deviceId))) return false
      swings.push(model.deviceId)
      // A device's contacts can be symbols apart from its coil, so its members are marked
      // together; those not on the sheet are skipped.
      for (const id of model.members) {
        const symbol = this.sheet.symbols.get(id)
        if (symbol) markSymbol(symbol, dirty)
      }
      return true
    }
    return answerInTurn(models, (model) => model, rivals, answer)
  }
}

/** Devices that a step holds in the middle of a change-over go on to its end. */
export function endPhases({ symbols, deviceRegistry }: LiveSheet): Dirty {
  const dirty = nothing()
  for (const model of deviceRegistry.getAllControllers())
    if (model.setDebugPhase(null))
      for (const id of model.members) if (symbols.has(id)) markSymbol(symbols.get(id)!, dirty)
  return dirty
}

export function markSymbol({ id, pinList }: LiveSymbol, { symbolIds, lineIds }: Dirty) {
  symbolIds.add(id)
  for (const pin of pinList) for (const line of pin.lines) lineIds.add(line)
}

/** Whether the kinds on a pin conflict with no diode or resistor between their sources. */
export const isInConflict = ({ powerSet, allowPowerConflict }: SchemPin) =>
  !allowPowerConflict && hasPowerConflict(powerSet)
