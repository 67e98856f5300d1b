import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { Contact, DeviceType, PowerKind } from '#catalogue/symbols/record.ts'
import type { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import type { PinManager, SchemPin } from '#view/schematic/model/pins.ts'
import type { SwitchFields } from '#view/schematic/model/scene-json.ts'
import { contactsOf, isContactClosed } from './contacts.ts'
import type { LoadResult } from './load-result.ts'
import { converterOutputs } from './loads.ts'
import type { SolverInput, SolverLine, SolverSymbol } from './simulate.ts'

/** A placed symbol as far as the circuit is concerned. */
export interface LiveSymbol extends SwitchFields {
  readonly id: string
  readonly symbolType: SymbolType
  readonly deviceId?: string | undefined
  readonly deviceType?: DeviceType | undefined
  /** What a source feeds. */
  readonly originPower?: PowerKind | undefined
  readonly pinList: readonly SchemPin[]
  /** The result of the last run; null before the first one and for symbols that are no load. */
  loadResult: LoadResult | null
}

/** What is drawn, with the powers and states that it shows. */
export interface LiveSheet {
  readonly symbols: ReadonlyMap<string, LiveSymbol>
  readonly pinManager: PinManager
  readonly deviceRegistry: DeviceRegistry
  readonly lineManager: { getAll(): Iterable<SolverLine> }
}

/** The sheet as a circuit to be solved. It shares its records: a solve writes into none of them. */
export const sheetInput = ({ symbols, deviceRegistry, lineManager }: LiveSheet): SolverInput => ({
  devices: deviceRegistry.getAll(),
  lines: [...lineManager.getAll()],
  symbols: Array.from(symbols.values(), (symbol): SolverSymbol => {
    const { id, symbolType, deviceId, deviceType, originPower, pinList } = symbol
    return {
      id,
      symbolType,
      deviceId,
      deviceType,
      originPower,
      pinIds: pinList.map((pin) => pin.id),
      load: SYMBOLS[symbolType].load,
      conductors: contactsOf(symbol),
    }
  }),
})

/** Load results as they stand: what a solve of this sheet starts from. */
export const sheetLoadResults = ({ symbols }: LiveSheet): Map<string, LoadResult> =>
  new Map([...symbols.values()].flatMap(({ id, loadResult }) => (loadResult ? [[id, loadResult]] : [])))

/** The contacts of a symbol through which current can flow now. */
export const closedContacts = (symbol: LiveSymbol, { deviceRegistry }: LiveSheet): Contact[] =>
  sheetContacts(symbol).filter((contact) => isContactClosed(contact, deviceRegistry.getState(symbol.deviceId)))

/** A button with several contacts that no device moves is one that nobody presses. */
export function sheetContacts(symbol: LiveSymbol): readonly Contact[] {
  const contacts = contactsOf(symbol)
  const isLooseButton = !symbol.deviceId && 'up' in (SYMBOLS[symbol.symbolType].states ?? {})
  return isLooseButton ? contacts.map((contact) => ({ ...contact, when: releasedOnly(contact) })) : contacts
}

const releasedOnly = ({ when }: Contact) => (when === 'device.ncClosed' ? undefined : when)

/** Hands a load its result; the outputs of a converter begin or cease to feed. */
export function applyLoadResult(symbol: LiveSymbol, result: LoadResult | null) {
  symbol.loadResult = result
  for (const [pin, kind] of converterOutputs(SYMBOLS[symbol.symbolType].load, result))
    if (symbol.pinList[pin]) symbol.pinList[pin].originPower = kind ?? undefined
}

/** Gives the way back to how devices and loads stand now. */
export function rememberCircuit({ deviceRegistry, symbols }: LiveSheet): () => void {
  const states = deviceRegistry.getAll().map((device) => ({ device, state: { ...device.state } }))
  const results = Array.from(symbols.values(), (symbol) => ({ symbol, result: symbol.loadResult }))
  return () => {
    for (const { device, state } of states) device.state = state
    for (const { symbol, result } of results) applyLoadResult(symbol, result)
  }
}
