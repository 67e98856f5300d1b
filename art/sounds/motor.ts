// A fan-cooled induction motor: magnetic hum, the whine of the rotor slots, and the wind of the fan.
import { LOOP, MOTOR_RAMP_MS } from '#catalogue/sounds.ts'
import { bandpass, finish, noise, RATE, render, sine, smoothstep } from './synth.ts'

const PERIOD = LOOP.end - LOOP.start
const PEAK = 0.5

/** Partials at full speed. Multiples of 0.5 Hz, so that each ends a loop where it began it. */
const PARTIALS = [
  { hz: 100, gain: 0.3 },
  { hz: 200, gain: 0.34 },
  { hz: 300, gain: 0.14 },
  { hz: 400, gain: 0.2 },
  { hz: 684, gain: 0.16 },
  { hz: 784, gain: 0.1 },
  { hz: 1368, gain: 0.05 },
]
const ROTOR_HZ = 24.5

const wind = bandpass(noise(PERIOD, 7), { hz: 620, q: 0.5 })
const hiss = bandpass(noise(PERIOD, 8), { hz: 1900, q: 0.7 })

/** The sound at a speed from 0 to 1, with the turns (seconds at full speed) it has made so far. */
function voice(t: number, speed: number, turned: number) {
  const beat = 1 + 0.12 * sine(ROTOR_HZ * turned)
  let sum = 0
  for (const { hz, gain } of PARTIALS) sum += gain * sine(hz * turned)
  const at = Math.round(t * RATE) % wind.length
  return beat * (sum * speed ** 0.6 + speed ** 2 * (1.5 * wind[at]! + 0.5 * hiss[at]!))
}

/** Long enough for the loop, with as much before and after it, where a decoder may cut or add silence. */
export const steady = () =>
  finish(
    render(LOOP.end + LOOP.start, (t) => voice(t, 1, t)),
    PEAK,
    0.03,
  )

function ramp(speedAt: (t: number) => number) {
  let turned = 0
  let last = 0
  const samples = render(MOTOR_RAMP_MS / 1000, (t) => {
    const speed = speedAt(t)
    turned += speed * (t - last)
    last = t
    return voice(t, speed, turned)
  })
  return finish(samples, PEAK, 0.03, 0.04)
}

/** Full speed is reached well before the end, so that the steady clip takes over at the same pitch. */
export const accelerate = () => ramp((t) => 0.06 + 0.94 * smoothstep(-0.6, 3.6, t))
export const decelerate = () => ramp((t) => 1 - smoothstep(-0.2, 4.6, t))
