import { Acs510Sprite } from './drives/acs510.ts'
import { GenericDriveSprite } from './drives/generic-drive.ts'
import { type Family, of } from './family.ts'

export const drives = {
  VFDSprite: of(GenericDriveSprite),
  ACS510Sprite: of(Acs510Sprite),
} satisfies Family
