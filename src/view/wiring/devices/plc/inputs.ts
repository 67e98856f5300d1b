import { sideOf } from '#view/wiring/devices/supply.ts'

export type InputFault = 'common' | 'input'

/** What is wrong with the wiring of an input, if anything. Without a common nothing can be said. */
export function inputFault(common: number, input: number): InputFault | null {
  const side = sideOf(common)
  if (side === 'other') return 'common'
  return side && sideOf(input) === 'other' ? 'input' : null
}

/** How the inputs are wired, as the device tells it. */
export function inputMode(common: number): { text: string; fill: string } {
  switch (sideOf(common)) {
    case null:
      return { text: '模式:未接线', fill: '#94a3b8' }
    case 'minus':
      return { text: '模式:源型 PNP', fill: '#3b82f6' }
    case 'plus':
      return { text: '模式:漏型 NPN', fill: '#ef4444' }
    default:
      return { text: '故障 仅24VDC', fill: '#CC0000' }
  }
}
