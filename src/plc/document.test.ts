/*
 * Checks which programs count as blank, on documents made mostly by the real edit functions. The
 * rows share one empty `fx` program, so they hold only as long as those edits return changed
 * copies and leave their input alone.
 */
import { expect, test } from 'vitest'
import { insertRungAction } from './action-edits.ts'
import { createEmptyPlcDocument, isBlankDocument } from './document.ts'
import { addRung, moveRung, removeRung, setRungTitle } from './rung-edits.ts'
import { setSymbol } from './symbols.ts'
import type { PlcProgramDocument, ProgramMetadata } from './types.ts'

const empty = createEmptyPlcDocument('fx')
const first = empty.rungs[0]!.id
/**
 * Three empty rungs; a row below removes and moves some, after which the numbers in their given
 * titles must still not count as written text.
 */
const more = addRung(addRung(empty).document).document
const named = (part: Partial<ProgramMetadata>) => ({ ...empty, metadata: { ...empty.metadata, ...part } })

test.each<[what: string, program: PlcProgramDocument, isBlank: boolean]>([
  ['a new one', empty, true],
  ['more empty rungs', more, true],
  ['what is left of them', moveRung(removeRung(more, first), more.rungs[2]!.id, -1), true],
  ['a description and a title that were wiped out', setRungTitle(named({ description: '' }), first, ''), true],
  ['a name', named({ name: '水泵控制' }), false],
  ['a description', named({ description: '第 3 课' }), false],
  ['the title of an empty rung', setRungTitle(empty, first, '启动 1'), false],
  ['the name of an address', setSymbol(empty, 'X0', '启动'), false],
  ['an instruction', insertRungAction(empty, first, 'coil').document, false],
])('nothing of anybody’s is in a program: %s', (_, program, isBlank) => expect(isBlankDocument(program)).toBe(isBlank))
