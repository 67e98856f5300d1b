import { expect, test, vi } from 'vitest'
import { WORK_KINDS } from '#records/work-kinds.ts'
import { WorkKeeper } from './work-keeper.ts'
import { WorkSaver } from './work-saver.ts'

vi.mock('#common/user.ts', () => ({ requireSignIn: async () => true, UserStore: { isSignedIn: () => true } }))

test('a second tap on save asks no second time; once the first is over the next one counts', async () => {
  const ask = vi.fn(async () => null)
  const { save } = new WorkSaver({
    kind: WORK_KINDS.wiring,
    keeper: new WorkKeeper({ ask: async () => 'a starter', isOpen: () => true }, null),
    ready: () => true,
    pack: (config) => ({ config, sprites: '', spriteCount: 1, sceneType: '1' }),
    thumbnail: async () => ({ dataUrl: '' }),
    pageStands: () => true,
    ask,
  })
  await Promise.all([save(), save()])
  expect(ask).toHaveBeenCalledTimes(1)
  await save()
  expect(ask).toHaveBeenCalledTimes(2)
})
