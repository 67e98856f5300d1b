export type Direction = 'FWD' | 'REV'

export const opposite = (direction: Direction): Direction => (direction === 'FWD' ? 'REV' : 'FWD')
