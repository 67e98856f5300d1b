/** What `explore` has found, as rows of a benchmark. */
export const explorationRows = (
  what: string,
  { fps, longestMs, answerMs, blankMs }: { fps: number; longestMs: number; answerMs: number; blankMs: number },
) => [
  { what, goal: '55, none over 50 ms', result: `${fps} frames/s, longest ${longestMs} ms` },
  { what: '- the first frame of a swipe', goal: 'under 50 ms', result: `${answerMs} ms at most` },
  { what: '- a corner of the view is blank', goal: 'under 100 ms', result: `${blankMs} ms at most` },
]

/** How long the frames took that answer a finger, in ms: the middle one and the longest count. */
export const answerRow = (what: string, goalMs: number, times: readonly number[], longestMs = goalMs) => {
  const sorted = times.toSorted((one, other) => one - other).map(Math.round)
  const [median, longest] = [sorted[sorted.length >> 1], sorted.at(-1)]
  return { what, goal: `${goalMs} ms, longest ${longestMs} ms`, result: `${median} ms, longest ${longest} ms` }
}
