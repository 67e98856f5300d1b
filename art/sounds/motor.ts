// A fan-cooled induction motor: magnetic hum, the whine of the rotor slots, and the wind of the fan.
import { LOOP, MOTOR_RAMP_MS } from '#catalogue/sounds.ts'
import { bandpass, finish, noise, RATE, render, sine, smoothstep } from './synth.ts'

const PERIOD = LOOP.end - LOOP.start
const PEAK = 0.5

/** Partials at full speed. Multiples of 0.5 Hz, so that each ends a loop where it began it. */
const HUM = [
  { hz: 100, gain: 0.3 },
  { hz: 200, gain: 0.34 },
  { hz: 300, gain: 0.14 },
  { hz: 400, gain: 0.2 },
]
const WHINE = [
  { hz: 684, gain: 0.16 },
  { hz: 784, gain: 0.1 },
  { hz: 1368, gain: 0.05 },
]
const ROTOR_HZ = 24.5

const wind = bandpass(noise(PERIOD, 7), { hz: 620, q: 0.5 })
const hiss = bandpass(noise(PERIOD, 8), { hz: 1900, q: 0.7 })

const chord = (partials: typeof HUM, t: number) => partials.reduce((sum, { hz, gain }) => sum + gain * sine(hz * t), 0)

interface Turning {
  /** From 0 to 1. */
  speed: number
  /** Seconds at full speed for the turns made so far. */
  turned: number
}

/** On the mains it hums at full strength, however fast the rotor turns; on a drive that slows down it sinks with it. */
const onMains = (t: number) => chord(HUM, t)
const onDrive = (_t: number, { speed, turned }: Turning) => speed ** 0.6 * chord(HUM, turned)

function voice(t: number, { speed, turned }: Turning, hum: number) {
  const beat = 1 + 0.12 * speed * sine(ROTOR_HZ * turned)
  const at = Math.round(t * RATE) % wind.length
  const air = speed ** 2 * (1.5 * wind[at]! + 0.5 * hiss[at]!)
  return beat * (hum + speed ** 0.6 * chord(WHINE, turned) + air)
}

/** Long enough for the loop, with as much before and after it, where a decoder may cut or add silence. */
export const steady = () =>
  finish(
    render(LOOP.end + LOOP.start, (t) => voice(t, { speed: 1, turned: t }, onMains(t))),
    PEAK,
    0.03,
  )

function ramp(humAt: typeof onDrive, speedAt: (t: number) => number) {
  let turned = 0
  let last = 0
  const samples = render(MOTOR_RAMP_MS / 1000, (t) => {
    const speed = speedAt(t)
    turned += speed * (t - last)
    last = t
    return voice(t, { speed, turned }, humAt(t, { speed, turned }))
  })
  return finish(samples, PEAK, 0.03, 0.04)
}

/** Full speed is reached within 1.5 s, before the steady clip takes over at the same pitch. */
export const accelerate = () => ramp(onMains, (t) => smoothstep(0, 1.5, t))
export const decelerate = () => ramp(onDrive, (t) => 1 - smoothstep(-0.2, 4.6, t))
