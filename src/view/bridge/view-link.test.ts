import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { StateBoard } from './state-board.ts'
import { type OpenView, ViewLink, type ViewPort } from './view-link.ts'

interface Commands {
  'scene.load': { requestId?: string; names: string[] }
  'history.undo': undefined
}
interface Events {
  'scene.loaded': { count: number }
}

/** A view that notes what it is told and answers each load. */
function open(link: ViewLink<Commands, Events>, heard: unknown[] = []) {
  const mount = (port: ViewPort<Events>): OpenView<Commands> => ({
    onCommand(command) {
      heard.push(command.payload?.names ?? command.type)
      if (command.type === 'scene.load') port.emit('scene.loaded', { count: command.payload.names.length })
    },
    unmount: () => heard.push('unmounted'),
  })
  link.open({ mount }, {} as HTMLElement)
  return heard
}
const turn = () => new Promise((resolve) => setTimeout(resolve))

test('every command arrives once and in order: before the view is there, several in a turn, and while the page goes', async () => {
  const link = new ViewLink<Commands, Events>()
  link.send('scene.load', { names: ['early'] })
  link.send('history.undo')
  const heard = open(link)
  expect(heard).toEqual([])
  await turn()
  link.send('history.undo')
  link.close()
  link.send('scene.load', { names: ['last'] })
  await turn()
  link.send('history.undo')
  await turn()
  expect(heard).toEqual([['early'], 'history.undo', 'history.undo', ['last'], 'unmounted'])
})

test('a view outlives its page until the last work with it is done', async () => {
  const link = new ViewLink<Commands, Events>()
  const heard = open(link)
  let finish = () => {}
  link.stayFor(
    new Promise((resolve) => {
      finish = resolve
    }),
  )
  link.close()
  await turn()
  link.send('history.undo')
  await turn()
  expect(heard).toEqual(['history.undo'])
  finish()
  await turn()
  expect(heard).toEqual(['history.undo', 'unmounted'])
})

test('both sides own what they get, also when it was a reactive object', async () => {
  const link = new ViewLink<Commands, Events>()
  const heard = open(link)
  const scene = reactive({ names: ['K1'] })
  link.send('scene.load', scene)
  scene.names.push('K2')
  await turn()
  expect(heard).toEqual([['K1']])
  expect(() => link.send('scene.load', { names: [(() => {}) as unknown as string] })).toThrow(TypeError)
})

test('events wait for the page to listen, and one that fails does not cost the next', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const link = new ViewLink<Commands, Events>()
  open(link)
  link.send('scene.load', { names: ['a'] })
  link.send('scene.load', { names: ['a', 'b'] })
  await turn()
  const counts: number[] = []
  link.onEvent(({ payload }) => {
    counts.push(payload.count)
    if (payload.count === 1) throw new Error('broken dialog')
  })
  await turn()
  expect(counts).toEqual([1, 2])
  expect(logged).toHaveBeenCalledOnce()
})

test('a command that expects an answer goes by its request id', () => {
  const link = new ViewLink<Commands, Events>()
  expect(link.send('scene.load', { requestId: 'r-1', names: [] })).toBe('r-1')
  expect(link.send('history.undo')).toMatch(/^history-undo-\d+-\d+$/)
})

test('of a state only the latest is shown, once a frame, and at once to whoever starts to watch', () => {
  let frame = () => {}
  const board = new StateBoard((work) => {
    frame = work
  })
  const seen: unknown[] = []
  const stop = board.watch('drive-1', (state, revision) => seen.push([state, revision]))
  for (const hertz of [10, 20, 30]) board.publish('drive-1', { hertz })
  frame()
  expect(seen).toEqual([[{ hertz: 30 }, 3]])
  stop()
  board.publish('drive-1', { hertz: 40 })
  frame()
  board.watch('drive-1', (state, revision) => seen.push([state, revision]))
  expect(seen.slice(1)).toEqual([[{ hertz: 40 }, 4]])
})

test('one who fails over a state costs nobody else theirs', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  let frame = () => {}
  const board = new StateBoard((work) => {
    frame = work
  })
  const seen: unknown[] = []
  board.watch('drive-1', () => {
    throw new Error('broken keypad')
  })
  board.watch('drive-2', (state) => seen.push(state))
  for (const drive of ['drive-1', 'drive-2']) board.publish(drive, { hertz: 50 })
  frame()
  expect(seen).toEqual([{ hertz: 50 }])
  expect(logged).toHaveBeenLastCalledWith(expect.any(String), 'drive-1', expect.any(Error))
})
