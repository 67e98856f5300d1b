import { choiceIn, type Values } from './catalogue.ts'
import { BUTTON_HELP, INPUT_HELP } from './help-texts.ts'
import { CONNECTION_MACROS } from './macros.ts'
import { FUNCTION } from './signals.ts'

/** What a macro's values make of the analog inputs. */
const ANALOG_ROLES: readonly [code: string, value: number, words: string][] = [
  ['P1000', 2, 'AI1 调速'],
  ['P1000', 23, 'AI1 附加给定'],
  ['P2253', 755, 'AI1 目标值'],
  ['P2264', 755.1, 'AI2 反馈'],
]

/** What an input is for, as its help says in the first sentence. */
const useOf = (role: number) => INPUT_HELP[role]!.replace(/^该 DI (作为|用于)? *|。.*$/g, '')

/** Whether the inputs that are set can start a motor by buttons; by switches any of them can. */
function startsByButtons(method: number, inputs: readonly number[]): boolean {
  const pulses = method === 2 ? [FUNCTION.onReverse, FUNCTION.reverse] : [FUNCTION.onReverse]
  return inputs.includes(FUNCTION.on) && pulses.some((pulse) => inputs.includes(pulse))
}

/** How to wire a macro's terminals, and what earlier macros have left in its way. Empty when there is nothing to tell. */
export function terminalsOf(macro: string, present: Values): string {
  const { values } = CONNECTION_MACROS.get(macro)!
  const method = values.P0727 ?? choiceIn(present, 'P0727')
  const uses: string[] = []
  let hasButtons = false
  for (const input of [1, 2, 3, 4]) {
    const role = values[`P070${input}`]
    if (role === undefined) continue
    const button = BUTTON_HELP[method]?.[role]
    hasButtons ||= button !== undefined
    // The same inputs choose the controller's setpoints where it takes those.
    const setpoint = values.P2253 === 2224 && role >= FUNCTION.fixedBit0 && `目标值 ${role - FUNCTION.fixedBit0 + 1}`
    uses.push(`DI${input} ${button || setpoint || useOf(role)}`)
  }
  for (const [code, value, words] of ANALOG_ROLES) if (values[code] === value) uses.push(words)

  const notes = uses.length > 0 ? [`端子：${uses.join('；')}。`] : []
  if (values.P0840 === 1025) notes.push('选中任一频率就启动。')
  if (hasButtons && values.P0727 === undefined) {
    const inputs = [1, 2, 3, 4].map((input) => choiceIn({ ...present, ...values }, `P070${input}`))
    const outcome = startsByButtons(method, inputs) ? '用按钮启停；要用开关，' : '电动机不能启动：'
    notes.push(`P0727 仍为 ${method}，${outcome}先设 P0003 = 2，再把 P0727 改回 0。`)
  }
  if (values.P2200 === undefined && choiceIn(present, 'P2200') === 1)
    notes.push('P2200 仍为 1，频率由 PID 决定；不用时改回 0。')
  return notes.join('')
}
