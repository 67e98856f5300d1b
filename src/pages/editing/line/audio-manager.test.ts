import { beforeEach, expect, test, vi } from 'vitest'
import { type AudioPlayer, createPlayer, type PlayerOptions } from '#kit/audio.ts'
import { AudioManager } from './audio-manager.ts'

vi.mock('#kit/audio.ts', () => ({ createPlayer: vi.fn() }))

/** Players that sound at the moment, as "file volume", with a "~" when they loop. */
const sounding = new Map<AudioPlayer, { options: PlayerOptions; volume: number }>()
const heard = () =>
  [...sounding.values()].map(
    ({ options, volume }) => `${options.src.split('/').at(-1)} ${volume}${options.loop ? '~' : ''}`,
  )
/** Lets the player of a clip come to its end. */
function finish(file: string) {
  const [player, { options }] = [...sounding].find(([, { options }]) => options.src.endsWith(file))!
  sounding.delete(player)
  options.onEnded?.()
}

let audio: AudioManager
beforeEach(() => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  sounding.clear()
  audio = new AudioManager()
  vi.mocked(createPlayer)
    .mockReset()
    .mockImplementation((options) => {
      const silence = () => void sounding.delete(player)
      const player: AudioPlayer = {
        get paused() {
          return !sounding.has(player)
        },
        play: () => void sounding.set(player, { options, volume: options.volume ?? 1 }),
        pause: silence,
        stop: silence,
        release: silence,
        setVolume: (volume) => void sounding.set(player, { options, volume }),
      }
      return player
    })
})

test('one clip at a time: the same goes on, another cuts in, a queued one waits', () => {
  audio.playAudio(1)
  audio.playAudio('1')
  expect(createPlayer).toHaveBeenCalledTimes(1)
  audio.playAudio(3, true)
  expect(heard()).toEqual(['actuation.mp3 1'])
  finish('actuation.mp3')
  expect(heard()).toEqual(['spst.mp3 1'])
  audio.playAudio(4)
  expect(heard()).toEqual(['selflock.mp3 1'])
})

test('a motor hums on its channel until the channel gets another clip', () => {
  for (const _ of [1, 2]) audio.playChannelAudio('motor-steady', 0.5, 'M1', true)
  expect(heard()).toEqual(['motor-ev-steady-v1.mp3 0.5~'])
  audio.playChannelAudio('motor-accel', 0.5, 'M1')
  expect(heard()).toEqual(['motor-ev-accel-v1.mp3 0.5'])
  finish('accel-v1.mp3')
  expect(audio.getLoopingAudios()).toEqual([])
})

test('channels are found by their clip too, and outlive the main player', () => {
  for (const channel of ['H1', 'H2']) audio.playLoopingAudio(5, 1, channel)
  audio.playAudio(1)
  audio.stopCurrentAudio()
  audio.setLoopingAudioVolume(5, 0.2)
  expect(heard()).toEqual(['buzz.mp3 0.2~', 'buzz.mp3 0.2~'])
  audio.stopLoopingAudio(5)
  expect(heard()).toEqual([])
})

test('stop silences everything, and the next clip plays again', () => {
  audio.playAudio(1)
  audio.playAudio(3, true)
  audio.playLoopingAudio(5)
  audio.stop()
  expect(heard()).toEqual([])
  audio.destroy()
  audio.playAudio(4)
  expect(heard()).toEqual(['selflock.mp3 1'])
})

test('a clip that nobody knows, or that fails, holds nothing up', () => {
  audio.playAudio('constructor')
  audio.playAudio(1)
  audio.addToQueue(3)
  const [[options]] = vi.mocked(createPlayer).mock.calls as [[PlayerOptions]]
  sounding.clear()
  options.onError?.(new Error('no sound'))
  expect(heard()).toEqual(['spst.mp3 1'])
})
