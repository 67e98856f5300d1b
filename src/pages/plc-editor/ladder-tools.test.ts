import { beforeEach, expect, test, vi } from 'vitest'
import * as dialogs from '#kit/dialogs.ts'
import { opened } from '#pages/editing/testing/opened-line.ts'
import type { Commands, Events } from '#view/ladder/commands.ts'
import { RungsAndBranches } from './commands/rungs-and-branches.ts'
import { ladderTools } from './ladder-tools.ts'
import { PlcLine } from './plc-line.ts'
import { OpenProgram } from './program/open-program.ts'
import { Stage } from './stage.ts'

vi.mock('#kit/dialogs.ts', () => ({ toast: vi.fn(), openDialog: vi.fn(), showActions: vi.fn(async () => null) }))
beforeEach(() => vi.clearAllMocks())

const loaded = { type: 'plc.document.loaded', payload: { dialect: 'fx', rungCount: 1, updateMode: 'full' } } as const

test.each([
  { what: 'a saved work that is still on its way is not begun anew', told: [], rungs: 1, sheets: 0 },
  { what: 'an open program is edited', told: [loaded], rungs: 2, sheets: 1 },
])('$what', async ({ told, rungs: count, sheets }) => {
  const { line } = await opened<Commands, Events, PlcLine>(new PlcLine(), {}, [
    { type: 'runtime.ready', payload: {} as Events['runtime.ready'] },
    ...told,
  ])
  const stage = new Stage(line)
  const program = new OpenProgram(line, stage, 'fx', () => {})
  const editor = { line, stage, program, rungs: new RungsAndBranches(program), debugging: {} }
  for (const id of ['add-rung', 'symbols', 'new']) {
    ladderTools(editor as never)
      .find((tool) => tool.id === id)!
      .run()
  }
  expect(program.document.rungs).toHaveLength(count)
  expect(dialogs.openDialog).toHaveBeenCalledTimes(sheets)
  expect(dialogs.showActions).toHaveBeenCalledTimes(sheets)
})
