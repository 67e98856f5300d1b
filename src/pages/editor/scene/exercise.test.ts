import { expect, test, vi } from 'vitest'
import { prepareExercise } from './exercise.ts'

const line = (id: string, start: string, end: string, data = {}) => ({
  id,
  data: { meta: { type: 'Line' }, start, end, ...data },
})
const pin = (id: string, data = {}) => ({ id, data: { meta: { type: 'Pin' }, ...data } })
const device = (type: string, children: object[], data = {}) => ({ data: { meta: { type }, ...data }, children })

test('a solved panel becomes the task and its solution', () => {
  const given = line('given', 'L', 'q1', { skipPlayback: true })
  const conf = {
    name: 'frame',
    children: [
      pin('L', { isOrigin: true, pinType: 1 }),
      pin('loose'),
      device('AirSwitchSprite', [pin('q1'), pin('q2')], { alias: ' QF1 ' }),
      device('LampSprite', [pin('h1')]),
      given,
      line('drawn', 'q2', 'h1'),
    ],
  }
  const { sceneJson, originalLines, pinToComponentMap, sourceLines } = prepareExercise(JSON.stringify(conf))
  expect(JSON.parse(sceneJson)).toEqual({ name: 'frame', children: conf.children.slice(0, 5) })
  expect(originalLines).toEqual([
    { start: 'L', end: 'q1' },
    { start: 'q2', end: 'h1' },
  ])
  expect(sourceLines).toHaveLength(2)
  const names = Object.entries(pinToComponentMap).map(([id, { name }]) => `${id} ${name}`)
  expect(names).toEqual(['L L', 'q1 空气开关(1P)(QF1)', 'q2 空气开关(1P)(QF1)', 'h1 灯泡'])
})

test('a text that is no scene stays as it is, for the panel to refuse', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(prepareExercise('{"children": [')).toMatchObject({ sceneJson: '{"children": [', originalLines: [] })
  expect(logged).toHaveBeenCalledOnce()
})
