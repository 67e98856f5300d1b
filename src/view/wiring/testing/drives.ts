/** All drives, with their terminals for mains and motor and the key that starts. */
export const DRIVES = [
  ['V20Sprite', 'L1 L2 L3 U V W', 'run'],
  ['MS300Sprite', 'R/L1 S/L2 T/L3 U/T1 V/T2 W/T3', 'run'],
  ['MD200Sprite', 'R S T U V W', 'run'],
  ['ACS510Sprite', '#28 #29 #30 #33 #34 #35', 'start'],
  ['VFDSprite', 'U1 V1 W1 U2 V2 W2', 'start'],
] as const

export const powerTerminals = (type: string): string[] => DRIVES.find(([name]) => name === type)![1].split(' ')
