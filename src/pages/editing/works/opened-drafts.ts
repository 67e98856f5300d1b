/**
 * What was opened and not begun has a draft of its own: it is offered with that alone, and takes no other drawing's
 * place. Here are the keys of such drafts.
 */
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { ownPlace } from '#common/own-places.ts'
import type { WorkKindName } from '#records/work-kinds.ts'
import { DraftShelf, dropOldest } from './draft-shelf.ts'
import type { WorkIdentity } from './work-identity.ts'

const PREFIX = 'draft_of:'

/** So begin the drafts of opened works; among them lies new work that was begun in the place of one. */
export const openedWorkDrafts = (kind: WorkKindName) => `${PREFIX}${kind}:`

/** The user's own work and a copy of it are two works. */
export const draftOfWork = (kind: WorkKindName, { id, isRefWork }: Pick<WorkIdentity, 'id' | 'isRefWork'>) =>
  `${openedWorkDrafts(kind)}${isRefWork ? 'copy' : 'own'}:${id}`

/** Whether the user has changed a work of their own on this device and not saved that. */
export const hasUnsavedChanges = (kind: WorkKindName, id: string) =>
  new DraftShelf(draftOfWork(kind, { id, isRefWork: false }), getCurrentUserId()).hasChangesOf(id)

/**
 * An exercise is known by the terminals that its solution joins: however the phone was held when its panel was arranged,
 * what was wired belongs to it, but not to what an update makes of it.
 */
export const draftOfExercise = (joined: string) => `${PREFIX}exercise:${joined.length}-${fingerprint(joined)}`

/** FNV-1a. */
function fingerprint(text: string): number {
  let hash = 0x811c9dc5
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193)
  return hash >>> 0
}

/** The app holds all that is stored in memory: those who always close it in the middle of a work must not slow it down. */
const KEPT = 30

export const dropOldDrafts = () => dropOldest(ownPlace(PREFIX), KEPT)
