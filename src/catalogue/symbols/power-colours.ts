import type { PowerKind } from './record.ts'

/** Every kind in the order in which lists of them are shown, compared and stored. */
export const POWER_COLORS = {
  PE: '#d1e231',
  TA: '#00A3B5',
  TA_L: '#ff9b9b',
  TA_L1: '#ffe680',
  TA_L2: '#8bd88b',
  TA_L3: '#e88484',
  DC_NEG: '#2563eb',
  DC_POS: '#dc2626',
  N: '#4169E1',
  L: '#ff4444',
  L1: '#FFCC00',
  L2: '#008000',
  L3: '#CC0000',
} as const satisfies Record<PowerKind, string>
