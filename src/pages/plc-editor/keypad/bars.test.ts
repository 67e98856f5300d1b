import { expect, test } from 'vitest'
import { selectedElement } from '#pages/plc-editor/program/selected.ts'
import { rowsOf } from '#pages/plc-editor/properties/rows.ts'
import { insertRungAction } from '#plc/action-edits.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { setFxDouble } from '#plc/param-edits.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'
import { barsOf } from './bars.ts'
import { enteredBy, withEntered } from './entered.ts'
import { type Entry, openEntry, pressDigits } from './entry.ts'

const rungId = 'rung-initial-1'

test.each([
  ['mov', '源', '位组合 K4 2', 'K4X002'],
  ['mov', '目标', '位组合 K2 0', 'K2Y000'],
  ['dmov', '目标', '位组合 K8 0', 'K8Y000'],
  ['cml', '目标', '位组合 K2 0', 'K2Y000'],
  ['cml', '目标', '位组合 K2 0 字软元件 7', 'D7'],
  ['add', '目标', '7', 'D7'],
])('FX %s, %s: %s is %s, and stands there when the keypad opens again', (name, label, keys, text) => {
  const isDouble = name.startsWith('d')
  const { document, id: actionId = '' } = insertRungAction(createEmptyPlcDocument('fx'), rungId, name.replace(/^d/, ''))
  const target = { kind: 'action', rungId, actionId } as const
  const rowIn = (program: typeof document) =>
    rowsOf('fx', selectedElement(program, target)!).find((row) => row.label === label)!
  const sized = setFxDouble(document, rungId, actionId, isDouble)
  const context = rowIn(sized).keypad!
  const press = (entry: Entry, key: string) =>
    /^\d$/.test(key)
      ? pressDigits(context, entry, key)
      : barsOf(context, entry)
          .flat()
          .find((option) => option.text === key)!
          .chosen()
  const edited = withEntered(
    sized,
    target,
    context,
    enteredBy(context, keys.split(' ').reduce(press, openEntry(context))),
  )
  expect(rowIn(edited).text).toBe(text)
  expect(validateLadderDocument(edited).errors).toEqual([])
  const again = rowIn(edited).keypad!
  expect(withEntered(edited, target, again, enteredBy(again, openEntry(again)))).toEqual(edited)
  const marked = barsOf(again, openEntry(again)).flatMap((bar) =>
    bar.flatMap((option) => (option.on ? option.text : [])),
  )
  expect(marked).toEqual(text.startsWith('K') ? ['位组合', text.slice(0, 2)] : name === 'add' ? [] : ['字软元件'])
})
