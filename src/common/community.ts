import { appEvent } from '#kit/events.ts'

/** The user has hidden someone's published works, or, with `unblocked`, wants to see them again. */
export const userBlocked = appEvent<{ blockedUserId: string; unblocked?: boolean }>('community:user-blocked')
