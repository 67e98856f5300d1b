import { text } from '#records/parse.ts'
import { type Actions, Answer, active } from '#server/actions.ts'

/** Whose works a user doesn't want to see. */
export const blocks: Actions = {
  listBlockedUsers: active(async (_data, { user, db }) => ({
    records: await db.query(
      `select blocked.id as "blockedUserId", blocked.user_name as "userName", blocked.avatar,
         user_blocks.blocked_at as "blockedAt"
       from user_blocks join users blocked on blocked.id = user_blocks.blocked_user_id
       where user_blocks.user_id = $1 order by user_blocks.blocked_at desc, blocked.id`,
      [user.id],
    ),
  })),

  /** Asking twice is no mistake: the block is gone either way. */
  unblockUser: active(async (data, { user, db }) => {
    const blockedUserId = text(data, 'blockedUserId', { label: '用户', min: 1, max: 100 })
    await db.query('delete from user_blocks where user_id = $1 and blocked_user_id = $2', [user.id, blockedUserId])
    return new Answer('已解除屏蔽', { blockedUserId })
  }),
}
