/*
 * Pairs each drive name of the catalogue with a builder for its sprite; the satisfies clause makes
 * a missing or unknown name a type error, so both lists change together.
 */
import type { drives as catalogue } from '#catalogue/devices/drives.ts'
import { Acs510Sprite } from './drives/acs510.ts'
import { GenericDriveSprite } from './drives/generic-drive.ts'
import { Md200Sprite } from './drives/md200.ts'
import { Ms300Sprite } from './drives/ms300.ts'
import { V20Sprite } from './drives/v20.ts'
import { type DeviceBuilder, of } from './family.ts'

export const drives = {
  VFDSprite: of(GenericDriveSprite),
  ACS510Sprite: of(Acs510Sprite),
  MS300Sprite: of(Ms300Sprite),
  MD200Sprite: of(Md200Sprite),
  V20Sprite: of(V20Sprite),
} satisfies Record<keyof typeof catalogue, DeviceBuilder>
