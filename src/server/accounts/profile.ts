import { parseProfile } from '#records/user.ts'
import { type Actions, active, signedIn } from '#server/actions.ts'
import { requireOwnFile } from '#server/files/storage.ts'
import { toRecord } from './users.ts'

export const profile = {
  /** Answers in every state of an account: the app tells people from it why they can't go on. */
  getUserInfo: signedIn(async (_data, { user }) => toRecord(user)),

  updateUserBaseInfo: active(async (data, { user, db }) => {
    const { userName, avatar } = parseProfile(data)
    if (avatar !== undefined) await requireOwnFile(db, user.id, avatar, 'image-avatar')
    await db.query(
      'update users set user_name = coalesce($2, user_name), avatar = coalesce($3, avatar) where id = $1',
      [user.id, userName, avatar],
    )
    return { userName: userName ?? user.userName, avatar: avatar ?? user.avatar }
  }),
} satisfies Partial<Actions<'usersV2'>>
