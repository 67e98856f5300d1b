/*
 * Checks in which order `inTurns` takes jobs, and how it treats a full queue and a failing job.
 */
import { expect, test } from 'vitest'
import { inTurns } from './turns.ts'

const rules = { most: 3, refusal: '请稍后再试' }

test('whoever saves beside people who send all they can waits for one job of theirs at most', async () => {
  let time = 0
  const order: string[] = []
  const turn = inTurns(
    async ({ name, ms }: { name: string; ms: number }) => {
      // Keeps the job running past pending promise callbacks, so the honest jobs can queue
      // meanwhile.
      await new Promise(setImmediate)
      time += ms
      order.push(name)
    },
    { ...rules, now: () => time },
  )
  const bullies = ['a', 'b', 'c']
  const sent = [1, 2].flatMap(() => bullies.map((name) => turn(name, { name, ms: 500 })))
  // By now a, b and c have used 500 ms each and a's second job has begun. The honest user starts
  // at 0 and has 5 after one job, still below 500, so both jobs precede b and c.
  await sent[2]
  await Promise.all([...sent, turn('honest', { name: 'honest', ms: 5 }), turn('honest', { name: 'honest', ms: 5 })])
  expect(order).toEqual(['a', 'b', 'c', 'a', 'honest', 'honest', 'b', 'c'])
})

test('one user can have a few jobs waiting, and one that fails is in nobody else’s way', async () => {
  const turn = inTurns(async (job: string) => {
    if (job === 'broken') throw new Error(job)
    return job
  }, rules)
  const [broken, ...others] = ['broken', '1', '2', '3', '4'].map((job) =>
    turn('a', job).catch((error) => error.message),
  )
  expect(await broken).toBe('broken')
  // The broken job had already left the queue, so 1, 2 and 3 fill its three places and 4 is
  // refused.
  expect(await Promise.all(others)).toEqual(['1', '2', '3', '请稍后再试'])
  expect(await turn('a', '5')).toBe('5')
})
