/**
 * What the cloud doesn't have yet belongs to whoever made it: a draft, a running exam, answers that wait for a network.
 * So every account has places of its own in the device's storage, and however many people share a tablet, none of them
 * sees or writes over what another has left. A guest's places have no owner; what lies there, also from before accounts
 * had their own, is for whoever comes next.
 *
 * A page that keeps something asks for its place anew each time it writes (`storage.set(ownPlace('exam'), …)`), or, when
 * what is open belongs to one account for good, notes the account and asks for that one's place.
 */
import { getCurrentUserId } from './accounts/login-record.ts'

/** The storage key for what `owner` keeps under this name; without an account it is the name itself. */
export const ownPlace = (name: string, owner = getCurrentUserId()) => (owner ? `own:${owner}:${name}` : name)
