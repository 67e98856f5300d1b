import type { drives } from '#catalogue/devices/drives.ts'

type DriveType = keyof typeof drives

/** Terminals for mains and motor, and the key that starts. */
const HANDLES: Readonly<Record<DriveType, readonly [power: string, start: string]>> = {
  V20Sprite: ['L1 L2 L3 U V W', 'run'],
  MS300Sprite: ['R/L1 S/L2 T/L3 U/T1 V/T2 W/T3', 'run'],
  MD200Sprite: ['R S T U V W', 'run'],
  ACS510Sprite: ['#28 #29 #30 #33 #34 #35', 'start'],
  VFDSprite: ['U1 V1 W1 U2 V2 W2', 'start'],
}

/** For tests that all drives have to pass. */
export const DRIVES = Object.entries(HANDLES).map(([type, handles]) => [type, ...handles] as const)

export const powerTerminals = (type: DriveType) => HANDLES[type][0].split(' ')
