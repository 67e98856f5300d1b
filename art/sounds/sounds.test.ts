/*
 * Renders clips from their recipes and checks the samples or the encoded bytes directly, without
 * decoding: the loop seam, the played length of the starting motor, and its rising loudness.
 */
import { expect, test } from 'vitest'
import { LOOP, MOTOR_RAMP_MS, SOUNDS, type SoundId } from '#catalogue/sounds.ts'
import { RECIPES } from './clips.ts'
import { toMp3 } from './mp3.ts'
import { samplesOf } from './synth.ts'

test('looping clips run over the seam without a click', () => {
  const looping = Object.entries(SOUNDS).flatMap(([id, clip]) => ('loop' in clip ? [id as unknown as SoundId] : []))
  expect(looping).toEqual(['2', '5', '6', 'motor-steady'])
  for (const id of new Set(looping)) {
    const samples = RECIPES[id]()
    // A decoder may shift the sound by some hundredths of a second, so the seam must hold around both points.
    const from = samplesOf(LOOP.start - 0.05)
    // Samples one period apart meet when playback jumps from the loop's end to its start, so they
    // must nearly match.
    const period = samplesOf(LOOP.end - LOOP.start)
    let worst = 0
    for (let i = from; i < from + samplesOf(0.1); i++)
      worst = Math.max(worst, Math.abs(samples[i]! - samples[i + period]!))
    expect(worst, `clip ${id}`).toBeLessThan(0.005)
  }
})

test('a motor clip lasts as long as the motor waits for it', () => {
  const bytes = toMp3(RECIPES['motor-accel']())
  const starts: number[] = []
  for (let at = 0; at < bytes.length; at += 417 + ((bytes[at + 2]! >> 1) & 1)) {
    expect(bytes.readUInt16BE(at) & 0xfffa, `frame ${starts.length}`).toBe(0xfffa)
    starts.push(at)
  }
  // The first frame tells a player how many samples to leave out at both ends.
  expect(bytes.toString('latin1', 21, 25)).toBe('Info')
  // The tag's text, three 4-byte numbers and a 9-byte name end at byte 46; twelve bytes on, delay
  // and padding share 24 bits.
  const trim = bytes.readUIntBE(58, 3)
  // The tag's own frame holds no sound and is not counted.
  const played = (starts.length - 1) * 1152 - (trim >> 12) - (trim & 4095)
  expect((played * 1000) / 44100).toBeCloseTo(MOTOR_RAMP_MS, 1)
})

test('a motor that starts hums at once and only gets louder', () => {
  const samples = RECIPES['motor-accel']()
  const loudness = [0.1, 0.6, 1.1, 1.6].map((from) => {
    const part = samples.slice(samplesOf(from), samplesOf(from + 0.4))
    return Math.sqrt(part.reduce((sum, x) => sum + x * x, 0) / part.length)
  })
  // The last window starts at 1.6 s, after full speed is reached at 1.5 s.
  expect(loudness).toEqual([...loudness].sort((a, b) => a - b))
  expect(loudness[0]! / loudness[3]!).toBeGreaterThan(0.5)
})
