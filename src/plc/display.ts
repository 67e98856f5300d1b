// How addresses and operands read on the screen, in the notation of the device and with the names of the symbol table.
import { formatBitAddressForDialect, normalizeSymbolAddress } from './address.ts'
import { formatBitGroupOperand, formatConstOperand } from './operands.ts'
import type { Dialect, LadderOperand, SymbolEntry } from './types.ts'

export interface VisualFormatContext {
  dialect: Dialect
  /** An address as people read it on the device. */
  formatDeviceRef: (ref: string) => string
  formatOperand: (operand: LadderOperand) => string
}

export interface DisplayFormat extends VisualFormatContext {
  /** Every address inside a text, rewritten. */
  formatTextWithSymbols: (text: string) => string
}

const ADDRESS_IN_TEXT = /\b[A-Z]{1,4}\d+(?:\.[0-7])?\b/gi

/** Without a symbol table the addresses stand alone. */
export function displayFormat(dialect: Dialect, symbolTable: readonly SymbolEntry[] = []): DisplayFormat {
  const symbols = new Map<string, string>()
  for (const { address, symbol } of symbolTable) {
    const key = normalizeSymbolAddress(address)
    if (!symbols.has(key)) symbols.set(key, symbol)
  }
  const formatDeviceRef = (ref: string) => {
    const stored = ref.trim().toUpperCase()
    const shown = formatBitAddressForDialect(dialect, stored)
    // Most programs have no names, and are measured as a whole before anybody sees them.
    const symbol = symbols.size ? symbols.get(normalizeSymbolAddress(stored)) : ''
    if (!symbol) return shown
    return dialect === 'siemens' ? `${symbol}:${shown}` : `${symbol}(${shown})`
  }
  return {
    dialect,
    formatDeviceRef,
    formatOperand(operand) {
      if (operand?.kind === 'device') return formatDeviceRef(operand.ref)
      if (operand?.kind === 'bitGroup') return formatBitGroupOperand(operand.nibbleCount, formatDeviceRef(operand.ref))
      return formatConstOperand(operand?.value, dialect)
    },
    formatTextWithSymbols: (text) => text.replace(ADDRESS_IN_TEXT, formatDeviceRef),
  }
}

const PLAIN: Readonly<Record<Dialect, DisplayFormat>> = {
  fx: displayFormat('fx'),
  siemens: displayFormat('siemens'),
  'inovance-h': displayFormat('inovance-h'),
}
/** Without names. */
export const plainFormat = (dialect: Dialect) => PLAIN[dialect]
