/** A sound file, and for clips that hum on the part that repeats, in seconds. */
export interface Clip {
  file: string
  /**
   * MP3 pads both ends, so a file can't loop as a whole without a gap. A looping clip repeats itself inside:
   * play it from its start, then round and round between these two points.
   */
  loop?: { start: number; end: number }
}

export const LOOP = { start: 0.25, end: 2.25 }

const STEADY: Clip = { file: '/static/audio/motor/motor-ev-steady-v1.mp3', loop: LOOP }

/** Clips by the id under which devices and pages ask for them. */
export const SOUNDS = {
  1: { file: '/static/audio/actuation.mp3' },
  2: STEADY,
  3: { file: '/static/audio/spst.mp3' },
  4: { file: '/static/audio/selflock.mp3' },
  5: { file: '/static/audio/buzz.mp3', loop: LOOP },
  6: { file: '/static/audio/vibrate.mp3', loop: LOOP },
  7: { file: '/static/audio/rcd.mp3' },
  8: { file: '/static/audio/short.mp3' },
  9: { file: '/static/audio/water.mp3' },
  10: { file: '/static/audio/air.mp3' },
  11: { file: '/static/audio/vfd.mp3' },
  'motor-accel': { file: '/static/audio/motor/motor-ev-accel-v1.mp3' },
  'motor-steady': STEADY,
  'motor-decel': { file: '/static/audio/motor/motor-ev-decel-v1.mp3' },
} satisfies Record<string, Clip>

export type SoundId = keyof typeof SOUNDS

/** How long the two motor clips last that lead from standstill to full speed and back. */
export const MOTOR_RAMP_MS = 4570
