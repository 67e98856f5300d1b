import { LOOP, type SoundId } from '#catalogue/sounds.ts'
import { accelerate, decelerate, steady } from './motor.ts'
import { bandpass, finish, hit, noise, render, samplesOf, sine, smoothstep } from './synth.ts'

const silence = (seconds: number) => new Float32Array(samplesOf(seconds))

/**
 * The armature slams onto the core, bounces twice, and the coil hums briefly. The blow lies above 450 Hz: a phone's
 * speaker plays nothing below 300.
 */
function contactor() {
  const out = render(0.32, (t) => 0.12 * sine(100 * t) * smoothstep(0, 0.02, t) * Math.exp(-t / 0.07))
  const core = [
    { hz: 138, decay: 0.03, gain: 0.3 },
    { hz: 470, decay: 0.028, gain: 0.9 },
    { hz: 730, decay: 0.022, gain: 0.7 },
    { hz: 1160, decay: 0.014, gain: 0.45 },
  ]
  const softer = (share: number) => core.map((mode) => ({ ...mode, gain: share * mode.gain }))
  hit(out, 0, core, { hz: 1500, decay: 0.006, gain: 1.2 }, 11)
  hit(out, 0.024, softer(0.45), { hz: 2400, decay: 0.004, gain: 0.7 }, 12)
  hit(out, 0.041, softer(0.2), { hz: 2400, decay: 0.003, gain: 0.3 }, 13)
  return finish(out, 0.85)
}

/** A rocker tips over its spring: a light touch, then the snap. */
function rocker() {
  const out = silence(0.14)
  hit(out, 0, [{ hz: 1250, decay: 0.003, gain: 0.15 }], { hz: 2600, decay: 0.002, gain: 0.5 }, 21)
  const cap = [
    { hz: 720, decay: 0.008, gain: 0.4 },
    { hz: 1980, decay: 0.005, gain: 0.35 },
  ]
  hit(out, 0.018, cap, { hz: 3100, decay: 0.003, gain: 1.5 }, 22)
  return finish(out, 0.7)
}

/** A button goes down, and its latch catches. */
function latch() {
  const out = silence(0.2)
  hit(out, 0, [{ hz: 540, decay: 0.009, gain: 0.45 }], { hz: 2100, decay: 0.004, gain: 1 }, 31)
  hit(out, 0.062, [{ hz: 1420, decay: 0.006, gain: 0.35 }], { hz: 3600, decay: 0.003, gain: 0.9 }, 32)
  return finish(out, 0.65)
}

/** A panel buzzer: a membrane rings at 2.2 kHz, struck a hundred times a second. */
function buzzer() {
  const out = render(LOOP.end + LOOP.start, (t) => {
    const strike = (t * 100) % 1
    return (
      Math.exp(-3.2 * strike) * (sine(2200 * t) + 0.35 * sine(4400 * t)) + 0.3 * sine(100 * t) + 0.2 * sine(300 * t)
    )
  })
  return finish(out, 0.45, 0.02)
}

/** Something small shakes on a table: an unbalanced weight at 160 turns a second. */
function vibration() {
  const out = render(LOOP.end + LOOP.start, (t) => {
    const knock = Math.max(0, sine(160 * t)) ** 6
    return (0.6 * sine(160 * t) + 0.35 * sine(320 * t) + knock * sine(960 * t)) * (0.85 + 0.15 * sine(8 * t))
  })
  return finish(out, 0.5, 0.02)
}

/** A breaker trips: the spring throws the toggle back, which bounces once. */
function trip() {
  const out = silence(0.3)
  const case_ = [
    { hz: 310, decay: 0.02, gain: 0.6 },
    { hz: 890, decay: 0.013, gain: 0.5 },
    { hz: 2700, decay: 0.007, gain: 0.3 },
  ]
  hit(out, 0, case_, { hz: 2500, decay: 0.005, gain: 2 }, 41)
  hit(out, 0.034, [{ hz: 920, decay: 0.01, gain: 0.25 }], { hz: 2900, decay: 0.004, gain: 0.7 }, 42)
  hit(out, 0.061, [{ hz: 1010, decay: 0.008, gain: 0.1 }], { hz: 2900, decay: 0.003, gain: 0.3 }, 43)
  return finish(out, 0.9)
}

/** A short circuit: a bang, and an arc that crackles with the mains until it breaks off. */
function arc() {
  const air = bandpass(noise(0.9, 51), { hz: 2400, q: 0.5 })
  const sparks = noise(0.9, 52)
  const out = air.map((x, i) => {
    const t = i / samplesOf(1)
    const mains = Math.abs(sine(50 * t)) ** 3
    const spark = sparks[Math.floor(i / 90) * 90]! > 0.55 ? 1.6 : 0.3
    return x * mains * spark * (1 - smoothstep(0.35, 0.85, t)) * 1.6
  })
  const bang = [
    { hz: 72, decay: 0.07, gain: 1.1 },
    { hz: 165, decay: 0.04, gain: 0.7 },
  ]
  hit(out, 0, bang, { hz: 1200, decay: 0.03, gain: 3 }, 53)
  return finish(out, 0.9, 0.001, 0.05)
}

/** Water runs from a pipe: a soft rush with bubbles that chirp upwards. */
function water() {
  const rush = bandpass(noise(2, 61), { hz: 900, q: 0.5 })
  const chance = noise(2, 62)
  const out = rush.map((x) => 0.5 * x)
  for (let at = 0.03; at < 1.85; at += 0.021 + 0.02 * Math.abs(chance[samplesOf(at)]!)) {
    const pick = (nth: number) => Math.abs(chance[samplesOf(at) + nth]!)
    const [hz, gain, length] = [450 + 1300 * pick(1) ** 2, 0.06 + 0.22 * pick(2) ** 3, 0.018 + 0.03 * pick(3)]
    const from = samplesOf(at)
    for (let i = 0; i < samplesOf(length * 3) && from + i < out.length; i++) {
      const t = i / samplesOf(1)
      out[from + i]! += gain * sine(hz * t * (1 + 4 * t)) * smoothstep(0, 0.004, t) * Math.exp(-t / length)
    }
  }
  return finish(out, 0.6, 0.08, 0.3)
}

/** A valve lets compressed air go: a click and a hiss that loses its force. */
function airRelease() {
  const hiss = bandpass(noise(0.75, 71), { hz: 5200, q: 0.5 })
  const body = bandpass(noise(0.75, 72), { hz: 1500, q: 0.6 })
  const out = hiss.map((x, i) => {
    const t = i / samplesOf(1)
    return (x + 0.5 * body[i]!) * smoothstep(0, 0.012, t) * Math.exp(-t / 0.2)
  })
  hit(out, 0, [{ hz: 640, decay: 0.008, gain: 0.2 }], { hz: 2400, decay: 0.004, gain: 0.6 }, 73)
  return finish(out, 0.6, 0.001, 0.1)
}

/** The key of a drive's panel answers with a short beep. */
const keyBeep = () =>
  finish(
    render(0.09, (t) => sine(2700 * t) + 0.12 * sine(5400 * t)),
    0.4,
    0.003,
    0.02,
  )

/** What each clip sounds like. */
export const RECIPES: Record<SoundId, () => Float32Array> = {
  1: contactor,
  2: steady,
  3: rocker,
  4: latch,
  5: buzzer,
  6: vibration,
  7: trip,
  8: arc,
  9: water,
  10: airRelease,
  11: keyBeep,
  'motor-accel': accelerate,
  'motor-steady': steady,
  'motor-decel': decelerate,
}
