// Small building blocks of sound. Everything is a function of time or a list of samples between -1 and 1.
export const RATE = 44100

const TAU = 2 * Math.PI

export const samplesOf = (seconds: number) => Math.round(seconds * RATE)

/** Samples of a wave that is given as a function of seconds. */
export const render = (seconds: number, wave: (t: number) => number) =>
  Float32Array.from({ length: samplesOf(seconds) }, (_, i) => wave(i / RATE))

/** White noise that is the same in every build. */
export function noise(seconds: number, seed: number) {
  let state = seed
  return render(seconds, () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 31 - 1
  })
}

interface Band {
  hz: number
  /** Sharpness: 0.5 lets a wide band pass, 10 rings like metal. */
  q: number
}

/** Lets a band pass. The list is read as a ring, so noise that repeats stays without a seam. */
export function bandpass(input: Float32Array, { hz, q }: Band) {
  const w = (TAU * hz) / RATE
  const alpha = Math.sin(w) / (2 * q)
  const [b, a1, a2] = [alpha / (1 + alpha), (-2 * Math.cos(w)) / (1 + alpha), (1 - alpha) / (1 + alpha)]
  const output = new Float32Array(input.length)
  let [x1, x2, y1, y2] = [0, 0, 0, 0]
  for (let pass = 0; pass < 2; pass++) {
    for (let i = 0; i < input.length; i++) {
      const x = input[i]!
      const y = b * (x - x2) - a1 * y1 - a2 * y2
      ;[x2, x1, y2, y1] = [x1, x, y1, y]
      output[i] = y
    }
  }
  return output
}

/** One mode of a struck part: how high it rings and how fast it dies away. */
export interface Mode {
  hz: number
  /** Seconds until it has fallen to a third. */
  decay: number
  gain: number
}

/** Something hard hits something: its parts ring, its surface crackles for a moment. */
export function hit(into: Float32Array, at: number, modes: Mode[], crack: Mode, seed: number) {
  const rattle = bandpass(noise(crack.decay * 6, seed), { hz: crack.hz, q: 0.8 })
  const from = samplesOf(at)
  for (let i = from; i < into.length; i++) {
    const t = (i - from) / RATE
    const attack = Math.min(1, t / 0.0004)
    let sum = (rattle[i - from] ?? 0) * crack.gain * Math.exp(-t / crack.decay)
    for (const { hz, decay, gain } of modes) sum += Math.sin(TAU * hz * t) * gain * Math.exp(-t / decay)
    into[i]! += sum * attack
  }
}

export const sine = (cycles: number) => Math.sin(TAU * cycles)

/** 0 before `from`, 1 after `to`, smooth between them. */
export function smoothstep(from: number, to: number, x: number) {
  const share = Math.min(1, Math.max(0, (x - from) / (to - from)))
  return share * share * (3 - 2 * share)
}

/** Brings the loudest sample to `peak` and takes the edge off both ends. */
export function finish(samples: Float32Array, peak: number, fadeIn = 0.001, fadeOut = 0.01) {
  const loudest = samples.reduce((max, x) => Math.max(max, Math.abs(x)), 0)
  const end = samples.length / RATE
  return samples.map((x, i) => {
    const t = i / RATE
    return (x * peak * smoothstep(0, fadeIn, t) * smoothstep(0, fadeOut, end - t)) / loudest
  })
}
