import { expect, test, vi } from 'vitest'
import { createPlayer, prepareAudio } from './audio.ts'

test('opened ahead, the player sleeps until the first sound, and the finger that asks for that wakes it', async () => {
  vi.useFakeTimers()
  const contexts: Player[] = []
  /** As on a phone that stays silent until a finger has lifted. */
  let mayWake = false
  class Player {
    state = 'running'
    createGain = () => ({ gain: {}, connect() {} })
    constructor() {
      contexts.push(this)
    }
    async suspend() {
      this.state = 'suspended'
    }
    async resume() {
      if (mayWake) this.state = 'running'
    }
  }
  const page = new EventTarget()
  vi.stubGlobal('AudioContext', Player)
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('document', new EventTarget())
  const userActivation = { hasBeenActive: false }
  vi.stubGlobal('navigator', { userActivation })

  prepareAudio()
  vi.advanceTimersByTime(10_000)
  expect(contexts, 'browsers would warn of it').toHaveLength(0)
  userActivation.hasBeenActive = true
  page.dispatchEvent(new Event('pointerup'))
  prepareAudio()
  expect(contexts).toHaveLength(0)
  vi.advanceTimersByTime(10_000)
  const states = () => contexts.map(({ state }) => state)
  expect(states()).toEqual(['suspended'])

  mayWake = true
  page.dispatchEvent(new Event('pointerdown'))
  expect(states()).toEqual(['suspended'])
  mayWake = false
  createPlayer({ src: '/click.mp3' })
  expect(states()).toEqual(['suspended'])
  mayWake = true
  page.dispatchEvent(new Event('touchend'))
  expect(states()).toEqual(['running'])
})
