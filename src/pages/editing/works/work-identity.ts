/** What the cloud knows a work by. Somebody else's work is a reference: the first save makes one of the user's own. */
export interface WorkIdentity {
  /** Of the saved work; empty for new work. */
  id: string
  isRefWork: boolean
  title: string
  /** Typed for a save that hasn't come through yet. */
  typedTitle?: string | undefined
  /** When the drawing that was opened was saved, see `SaveNotes`. */
  lastSavedAt?: number | undefined
}

export const NEW_WORK: Readonly<WorkIdentity> = {
  id: '',
  isRefWork: false,
  title: '',
  typedTitle: undefined,
  lastSavedAt: undefined,
}
