import { expect, test, vi } from 'vitest'
import { OpenProgram } from '#pages/plc-editor/program/open-program.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { DocumentPatch } from '#view/ladder/commands.ts'
import { RungsAndBranches } from './rungs-and-branches.ts'

vi.mock('#kit/dialogs.ts', () => ({ toast() {} }))

test('a rung that was scrolled away comes into sight as it moves, and before it goes', () => {
  const sent: DocumentPatch[] = []
  const line = { on() {}, send: (_: string, patch: DocumentPatch) => sent.push(patch) }
  const program = new OpenProgram(line as never, { mayEdit: () => true } as never, 'fx', () => {})
  const rungs = ['r1', 'r2', 'r3'].map((id) => ({
    id,
    title: '',
    actions: [],
    condition: { id: `${id} c`, type: 'series' as const, children: [] },
  }))
  program.open({ ...createEmptyPlcDocument('fx'), rungs })
  const commands = new RungsAndBranches(program)
  const selected = { kind: 'rung', rungId: 'r3' } as const
  program.state.selected = selected
  commands.moveRung(-1)
  commands.remove()
  expect(sent.map((patch) => [patch.document?.rungs.map(({ id }) => id).join(' '), patch.selectedTarget])).toEqual([
    ['r1 r3 r2', selected],
    [undefined, selected],
    ['r1 r2', null],
  ])
})
