/*
 * Turns a pulse action and its setup into rows for the property sheet. The channel belongs to the
 * action, so choosing one edits the document at once. Mode and time base only hand back a partial
 * setup, and the numbers open a scalar keypad filled from that setup. The mode decides which
 * number rows are listed, and the last row asks for the setup to be written as instructions.
 */
import type { KeypadContext } from '#plc/keypad.ts'
import { setActionNumber } from '#plc/param-edits.ts'
import { PULSE_CHANNELS } from '#plc/pulse-setup.ts'
import type { LadderAction } from '#plc/types.ts'
import type { PulseSetup, Row } from './row.ts'

export const FIRST_PULSE_SETUP: PulseSetup = {
  mode: 'pto',
  frequency: 1000,
  pulseCount: 100,
  period: 1000,
  pulseWidth: 500,
  timebaseMs: true,
}

/**
 * The position is what gets stored as the channel, not the digit in the name: Q0.3 stands at index
 * 2 and stores 2. Reordering would give existing programs another output.
 */
const OUTPUTS = ['Q0.0', 'Q0.1', 'Q0.3']

/** The pulse output of Siemens: its channel, and a setup that is written into the program as instructions. */
export function pulseRows(rungId: string, action: LadderAction, setup: PulseSetup): Row[] {
  // A missing channel counts as 0, the same default as in the options below, so the hint and the
  // marked output agree.
  const channel = PULSE_CHANNELS[action.channel ?? 0]
  const { control = '', cycle = '', width = '', count = '' } = channel ?? {}
  // An option is on when every key of its part equals the setup. With the first setup, mode 'pto'
  // marks PTO and leaves PWM off.
  const choice = (text: string, part: Partial<PulseSetup>) => ({
    text,
    on: Object.entries(part).every(([key, value]) => setup[key as keyof PulseSetup] === value),
    setup: part,
  })
  const number = (key: 'frequency' | 'pulseCount' | 'period' | 'pulseWidth', label: string, range: Range): Row => {
    const keypad: KeypadContext = {
      kind: 'scalar',
      title: label,
      paramKey: key,
      value: String(setup[key]),
      action,
      dialect: 'siemens',
      ...range,
    }
    return { label, text: String(setup[key]), keypad }
  }
  return [
    {
      label: '通道 N',
      options: OUTPUTS.map((text, at) => ({
        text,
        on: (action.channel ?? 0) === at,
        edit: (document) => setActionNumber(document, rungId, action.id, 'channel', at),
      })),
      hint: `频率/周期/脉宽/脉冲数用 MOV 写入 SM 区：SMB${control} 控制字节、SMW${cycle} 频率/周期、SMW${width} 脉宽、SMD${count} 脉冲数`,
    },
    { label: '配置向导', options: [choice('PTO', { mode: 'pto' }), choice('PWM', { mode: 'pwm' })] },
    ...(setup.mode === 'pto'
      ? [
          number('frequency', '频率 Hz', { scalarMin: 1, scalarMax: 65535, scalarUnit: 'Hz' }),
          number('pulseCount', '脉冲数', { scalarMin: 1, scalarMax: 2147483647, scalarUnit: '脉冲' }),
        ]
      : [
          number('period', '周期', { scalarMin: 2, scalarMax: 65535, scalarUnit: '周期' }),
          number('pulseWidth', '脉宽', { scalarMin: 0, scalarMax: 65535, scalarUnit: '脉宽' }),
          { label: '时基', options: [choice('1µs', { timebaseMs: false }), choice('1ms', { timebaseMs: true })] },
        ]),
    { label: '', button: { text: '生成 MOV 配置写入 SM 区', does: 'writePulses' } },
  ]
}
type Range = Pick<KeypadContext, 'scalarMin' | 'scalarMax' | 'scalarUnit'>
