/**
 * What the cloud doesn't have yet belongs to whoever made it: a draft, a running exam, answers that wait for a network.
 * So every account has places of its own in the device's storage, and however many people share a tablet, none of them
 * sees or writes over what another has left. A guest's places have no owner; what lies there, also from before accounts
 * had their own, is for whoever comes next.
 *
 * A page that keeps something asks for its place anew each time it writes (`storage.set(ownPlace('exam'), …)`), or, when
 * what is open belongs to one account for good, notes the account and asks for that one's place.
 */
import { storage } from '#kit/storage.ts'
import { getCurrentUserId } from './accounts/login-record.ts'

/** The storage key for what `owner` keeps under this name; without an account it is the name itself. */
export const ownPlace = (name: string, owner = getCurrentUserId()) => (owner ? `own:${owner}:${name}` : name)

/** What a guest has left under the name becomes the account's, unless something of its own lies there. */
export function claimPlace(name: string, owner = getCurrentUserId()) {
  const left = storage.get(name)
  const place = ownPlace(name, owner)
  if (place === name || left === null || storage.get(place) !== null) return
  storage.set(place, left)
  storage.remove(name)
}
