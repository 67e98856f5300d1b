import { afterEach, expect, test, vi } from 'vitest'
import { JsonCompressor } from '#common/json-compressor.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { windowInfo } from '#kit/device.ts'
import { handOver, storage } from '#kit/storage.ts'
import { DraftShelf } from '#pages/editing/works/draft-shelf.ts'
import { exerciseHandoffKey } from '#records/hand-overs.ts'
import { draftFormOf } from './exercise-drafts.ts'
import { readPractice } from './opening.ts'

vi.mock('#kit/device.ts')
const hold = (width: number, height: number) => vi.mocked(windowInfo).mockReturnValue({ width, height } as never)
afterEach(() => {
  for (const key of storage.keys()) storage.remove(key)
})

const unpacked = (config: string) => String(JsonCompressor.decompress(config))
const practices = () =>
  EXERCISES.map(({ key, config, broadConfig = '' }) => {
    const solved = unpacked(config)
    handOver.leave(exerciseHandoffKey, { conf: solved, broadConf: unpacked(broadConfig) })
    return { key, solved, ...readPractice('1') }
  })

test('each exercise keeps its wires for itself, however the phone is held', () => {
  hold(390, 844)
  const places = practices().map(({ draftKey }) => draftKey)
  expect(new Set(places).size).toBe(EXERCISES.length)
  hold(844, 390)
  expect(practices().map(({ draftKey }) => draftKey)).toEqual(places)
})

test('what lies in the place that exercises shared before is offered with its own, also with a given wire drawn anew', async () => {
  const SHARED = 'draft_of:exercise:193-2378659033'
  const keys = ['step-hold', 'step-overload', 'step-start-and-stop', 'common-hold']
  const sharing = practices().filter(({ key }) => keys.includes(key))
  for (const { key, solved } of sharing) {
    storage.set(SHARED, solved.replace('"skipPlayback":true', '"skipPlayback":false'))
    const offered: string[] = []
    for (const practice of sharing) {
      const place = await new DraftShelf(practice.draftKey!, 'Li', draftFormOf(practice)).newest(new Set())
      if (place) offered.push(practice.key)
      await place?.release()
    }
    expect(offered).toEqual([key])
  }
})
