import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { PinPair } from '#catalogue/symbols/record.ts'

/** What belongs into the circuit of a current transformer's secondary, by the pins between which its current flows. */
export const METERED_CURRENTS: { readonly [Type in SymbolType]?: readonly PinPair[] } = {
  ammeter: [[0, 1]],
  ct_three_phase_meter: [
    [0, 2],
    [3, 5],
    [6, 8],
  ],
  /** A large motor's heaters get a share of its current. */
  thermal_relay: [
    [0, 3],
    [1, 4],
    [2, 5],
  ],
}
