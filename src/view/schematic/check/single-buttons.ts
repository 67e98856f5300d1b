/*
 * Rebuilds a check context so that a hand-operated switch symbol with several contacts becomes one
 * single-contact symbol per contact. Symbols that need no split pass through as they are, and if
 * none needs it, the given context itself comes back. The pins are handed to a new manager before
 * any symbol is split, and the device registry is a copy, because both are changed here; the line
 * manager stays the sheet's own.
 */
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import { isMomentary, isSensor } from '#view/schematic/symbols/hands.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'
import { CheckContext } from './context.ts'

/** The same sheet as if each button that moves two contacts were drawn as two: a rule then sees where either lies. */
export function withSingleButtons(context: CheckContext): CheckContext {
  const { sheet } = context
  const isDouble = (symbol: SchemaSymbol) =>
    symbol.deviceType === 'switch' && !isSensor(symbol) && contactsOf(symbol).length > 1
  if (!context.symbols.some(isDouble)) return context
  const symbols = new Map<string, SchemaSymbol>()
  const pinManager = new PinManager()
  const deviceRegistry = new DeviceRegistry()
  deviceRegistry.import(sheet.deviceRegistry.export())
  for (const pin of sheet.pinManager.getAll()) pinManager.adopt(pin)
  for (const symbol of context.symbols)
    for (const part of isDouble(symbol) ? partsOf(symbol, pinManager) : [symbol]) {
      symbols.set(part.id, part)
      deviceRegistry.bindSymbol(symbol.deviceId, part.id)
    }
  return new CheckContext({ symbols, pinManager, deviceRegistry, lineManager: sheet.lineManager })
}

const partsOf = (symbol: SchemaSymbol, pins: PinManager): SchemaSymbol[] =>
  contactsOf(symbol).map(({ from, to, when }, at) => {
    // The first part keeps the symbol's id; a symbol S with two contacts becomes "S" and "S 1".
    // Pin ids don't change, so wires that name them still fit.
    const id = at === 0 ? symbol.id : `${symbol.id} ${at}`
    const pinList = [from, to].map((pin, pinIndex) => {
      const { id: pinId, powerSet } = symbol.pinList[pin]!
      const single = pins.createPin({ id: pinId, symbolId: id, pinIndex })
      single.setPowerSet(powerSet)
      return single
    })
    const kind = when === 'device.ncClosed' ? 'nc' : 'no'
    const symbolType = isMomentary(symbol) ? (`button_${kind}` as const) : (`switch_self_lock_${kind}` as const)
    return { ...symbol, id, symbolType, pinList, pinIds: pinList.map((pin) => pin.id) }
  })
