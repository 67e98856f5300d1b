// For scripts that run inside the browser: how often and how long it draws.

export const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

/** Resolves when what was asked for is on the screen: the frame that draws it has ended. */
export const painted = async () => {
  await nextFrame()
  await new Promise((resolve) => setTimeout(resolve))
}

/** Frames a second over two seconds, and the longest frame, while `step` runs on each. */
export const frames = async (step: (frame: number) => void) => {
  const times = [await nextFrame()]
  for (let frame = 0; frame < 120; frame++) {
    step(frame)
    times.push(await nextFrame())
  }
  const gaps = times.slice(1).map((time, i) => time - times[i]!)
  const total = gaps.reduce((sum, gap) => sum + gap, 0)
  return { fps: Math.round((1000 * gaps.length) / total), longestMs: Math.round(Math.max(...gaps)) }
}

/** A finger that goes to and fro. */
export const swing = (frame: number, reach: number) => Math.sin(frame / 12) * reach
