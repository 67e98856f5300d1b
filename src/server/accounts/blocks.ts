import { type Input, Refusal, text } from '#records/parse.ts'
import { type Actions, Answer, active } from '#server/actions.ts'
import type { Queries } from '#server/database/database.ts'

export async function hasBlocked({ query }: Queries, userId: string, blockedUserId: string): Promise<boolean> {
  const found = await query('select 1 from user_blocks where user_id = $1 and blocked_user_id = $2', [
    userId,
    blockedUserId,
  ])
  return found.length > 0
}

const blockedUser = (data: Input) => text(data, 'blockedUserId', { label: '用户', min: 1, max: 100 })

/** Whose works a user doesn't want to see. */
export const blocks = {
  listBlockedUsers: active(async (_data, { user, db }) => ({
    records: await db.query(
      `select blocked.id as "blockedUserId", blocked.user_name as "userName", blocked.avatar,
         user_blocks.blocked_at as "blockedAt"
       from user_blocks join users blocked on blocked.id = user_blocks.blocked_user_id
       where user_blocks.user_id = $1 order by user_blocks.blocked_at desc, blocked.id`,
      [user.id],
    ),
  })),

  blockUser: active(async (data, { user, db, now }) => {
    const blockedUserId = blockedUser(data)
    if (blockedUserId === user.id) throw new Refusal('不能屏蔽自己')
    const [known] = await db.query(`select 1 from users where id = $1 and account_status <> 'deleted'`, [blockedUserId])
    if (!known) throw new Refusal('用户不存在', 'USER_NOT_FOUND')
    await db.query('insert into user_blocks values ($1, $2, $3) on conflict do nothing', [
      user.id,
      blockedUserId,
      new Date(now()),
    ])
    return new Answer('已屏蔽该用户', { blockedUserId })
  }),

  /** Asking twice is no mistake: the block is gone either way. */
  unblockUser: active(async (data, { user, db }) => {
    const blockedUserId = blockedUser(data)
    await db.query('delete from user_blocks where user_id = $1 and blocked_user_id = $2', [user.id, blockedUserId])
    return new Answer('已解除屏蔽', { blockedUserId })
  }),
} satisfies Partial<Actions<'usersV2'>>
