import { Refusal } from '#records/parse.ts'

/** After a rest of so long nobody has used more than others. */
const FORGOTTEN_MS = 60_000

interface Rules {
  /** How many jobs of one user may wait, and what they read beyond that. */
  most: number
  refusal: string
  now?: () => number
}

interface Turn<Job> {
  userId: string
  job: Job
  resolve(result: unknown): void
  reject(error: Error): void
}

/**
 * Does one job after the other. Whoever has taken the least time comes next, so a few who send all they can keep nobody
 * else waiting.
 */
export function inTurns<Job>(
  work: (job: Job) => Promise<unknown>,
  { most, refusal, now = () => performance.now() }: Rules,
) {
  const waiting: Turn<Job>[] = []
  /** In ms, by user. */
  const taken = new Map<string, number>()
  const takenBy = ({ userId }: Turn<Job>) => taken.get(userId) ?? 0
  let isWorking = false
  let restsSince = now()

  async function workThrough() {
    isWorking = true
    if (now() - restsSince > FORGOTTEN_MS) taken.clear()
    while (waiting.length) {
      const least = Math.min(...waiting.map(takenBy))
      const [turn] = waiting.splice(
        waiting.findIndex((turn) => takenBy(turn) === least),
        1,
      )
      const { job, userId, resolve, reject } = turn!
      const started = now()
      await work(job).then(resolve, reject)
      restsSince = now()
      taken.set(userId, takenBy(turn!) + restsSince - started)
    }
    isWorking = false
  }

  return async (userId: string, job: Job): Promise<unknown> => {
    if (waiting.filter((turn) => turn.userId === userId).length >= most) throw new Refusal(refusal, 'TOO_MANY_AT_ONCE')
    const result = new Promise((resolve, reject) => waiting.push({ userId, job, resolve, reject }))
    if (!isWorking) workThrough()
    return result
  }
}
