import { expect, test } from 'vitest'
import type { WatchLists } from '#plc-runtime/watch-lists.ts'
import { cellGroups } from './cells.ts'

test('an output that two coils drive says so', () => {
  const output = (key: string, displayKey: string) => ({ key, displayKey, value: false, forced: false })
  const lists: WatchLists = {
    simInputLabel: 'X',
    simOutputLabel: 'Y',
    simWordLabel: 'D',
    simRungTreeList: [],
    simXDevices: [],
    simMDevices: [],
    simTDevices: [],
    simCDevices: [],
    simPulseDevices: [],
    simDDevices: [],
    simExtraBitGroups: [],
    simExtraWordGroups: [],
    simYDevices: [output('Y8', 'Y010'), output('Y9', 'Y011')],
  }
  const [outputs] = cellGroups(lists, { doubleCoils: new Set(['Y8']), opened: new Set() })
  expect(outputs!.cells.map(({ title, notes }) => [title, ...notes])).toEqual([['Y010', '双线圈'], ['Y011']])
})
