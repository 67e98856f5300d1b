/** What makes the four PLCs differ from each other. */
export interface PlcModel {
  /** As works store them. */
  readonly model: string
  readonly title: string
  readonly dialect: 'siemens' | 'fx'
  /** How many outputs share each common. */
  readonly groups: readonly number[]
  /** The outputs that a program can send pulses to, by their channel. */
  readonly pulseOutputs: readonly number[]
  /** Its real counterpart is fed with 24 V DC and dies on the mains. Works that feed it with those run, with a warning. */
  readonly takesDc?: true
  /** Relays are too slow to pass pulses on. */
  readonly hasRelays: boolean
  /** The lamp of an input shines on for so long, in ms. */
  readonly afterglow: number
}

const LARGER = { dialect: 'siemens', title: '' } as const
const SMALLER = { dialect: 'fx', groups: [4, 4, 4, 4, 8], afterglow: 0 } as const

export const SR40: PlcModel = {
  ...LARGER,
  model: 'SR40',
  groups: [4, 4, 4, 4],
  pulseOutputs: [0, 1],
  hasRelays: true,
  afterglow: 0,
}
export const ST40: PlcModel = {
  ...LARGER,
  model: 'ST40',
  groups: [8, 8],
  pulseOutputs: [0, 1, 3],
  hasRelays: false,
  takesDc: true,
  afterglow: 40,
}
export const FX_48MR: PlcModel = {
  ...SMALLER,
  model: 'FX3U-48MR',
  title: 'MELSEC FX3U-48MR',
  pulseOutputs: [0, 1],
  hasRelays: true,
}
export const FX_48MT: PlcModel = {
  ...SMALLER,
  model: 'FX3U-48MT',
  title: 'MELSEC FX3U-48MT',
  pulseOutputs: [0, 1, 2],
  hasRelays: false,
}
