import { Refusal } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { parseReport } from '#records/report.ts'
import { type Actions, Answer, active } from '#server/actions.ts'

const DAY = 24 * 60 * 60 * 1000
const MOST_A_DAY = 20

/** Reports wait in their table for whoever looks after the square. Nothing ever answers with them: they hold contact data. */
export const reports = {
  reportContent: active(async (data, { db, user, now }) => {
    const { contentType, contentId, reason, report, contact } = parseReport(data)
    await db.tx(async ({ query }) => {
      const [work] = await query('select id from works where id = $1 and kind = $2 and published_at is not null', [
        contentId,
        contentType,
      ])
      if (!work) throw new Refusal('作品不存在或未公开', 'WORK_NOT_FOUND')
      // Reports that come at once wait for each other here, or each would find the count too low.
      await query('select id from users where id = $1 for update', [user.id])
      const [sent] = await query<{ count: number }>(
        'select count(*) as count from content_reports where user_id = $1 and created_at > $2',
        [user.id, new Date(now() - DAY)],
      )
      if (sent!.count >= MOST_A_DAY) throw new Refusal('今天举报次数过多，请明天再试', 'TOO_MANY_REPORTS')
      await query(
        `insert into content_reports (id, user_id, content_type, content_id, reason, report, contact, created_at)
         values ($1, $2, $3, $4, $5, $6, $7, $8)`,
        [randomId(), user.id, contentType, contentId, reason, report, contact, new Date(now())],
      )
    })
    return new Answer('举报已提交，我们会尽快处理', { contentId })
  }),
} satisfies Partial<Actions<'usersV2'>>
