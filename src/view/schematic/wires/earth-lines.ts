import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { converterOutputs } from '#view/schematic/circuit/loads.ts'
import type { LiveSheet } from '#view/schematic/circuit/sheet.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'

interface Line {
  readonly startPinId: string
  readonly endPinId: string
}

export interface WiredSheet extends LiveSheet {
  readonly lineManager: LiveSheet['lineManager'] & { get(id: string): Line | undefined }
}

/**
 * The lines that are earth conductors: those that an earth symbol reaches by lines alone. Behind a meter or a contact its
 * potential goes on, but no earth conductor. Nor are the lines at the earthed end of a transformer or supply, which carry
 * its current: there only those that come from the earth symbol, also over earth terminals.
 */
export function findEarthLines({ symbols, pinManager, lineManager }: WiredSheet): ReadonlySet<string> {
  const reach = (starts: readonly SchemPin[], leadsOn: (pin: SchemPin) => boolean) => {
    const pins = new Set(starts)
    const lines = new Set<string>()
    // The set grows while it is walked.
    for (const pin of pins) {
      if (!leadsOn(pin)) continue
      for (const id of pin.lines) {
        const line = lineManager.get(id)
        const far = line && pinManager.get(line.startPinId === pin.id ? line.endPinId : line.startPinId)
        if (!far) continue
        lines.add(id)
        pins.add(far)
      }
    }
    return { pins: [...pins], lines }
  }
  const recordOf = ({ symbolId }: SchemPin): SymbolRecord | undefined => {
    const symbol = symbols.get(symbolId)
    return symbol && SYMBOLS[symbol.symbolType]
  }
  const isOutput = (pin: SchemPin) =>
    converterOutputs(recordOf(pin)?.load, null).some(([output]) => output === pin.pinIndex)
  const isForEarth = (pin: SchemPin) =>
    isEarth(pin) ||
    symbols.get(pin.symbolId)?.symbolType === 'wire_node' ||
    recordOf(pin)?.pins[pin.pinIndex]?.mark === 'PE'

  const found = new Set<string>()
  const seen = new Set<SchemPin>()
  for (const earth of pinManager.getAll().filter(isEarth)) {
    if (seen.has(earth)) continue
    const net = reach([earth], () => true)
    for (const pin of net.pins) seen.add(pin)
    const { lines } = net.pins.some(isOutput) ? reach(net.pins.filter(isEarth), isForEarth) : net
    for (const id of lines) found.add(id)
  }
  return found
}

const isEarth = ({ originPower }: SchemPin) => originPower === 'PE'
