import { GenericDriveSprite } from './drives/generic-drive.ts'
import { type Family, of } from './family.ts'

export const drives = {
  VFDSprite: of(GenericDriveSprite),
} satisfies Family
