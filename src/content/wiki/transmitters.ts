/*
 * Builds the study pages of pressure and temperature transmitters. What is measured and how the
 * signal leaves are kept apart: two `Measure` constants and two builders make the four pages in
 * the map. Voltage output needs three wires, current output two, since the loop's lowest current
 * also powers the device.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Measure {
  purpose: string
  /**
   * Ends with a comma, not a full stop, because the builders finish the sentence with what the
   * internal circuit does.
   */
  principle: string
  scale: string
  fault: string
  caution: string
}

const TEMPERATURE: Measure = {
  purpose: '把温度变成标准信号，送给 PLC、仪表或变频器。',
  principle: '探头里的热电阻随温度改变阻值，',
  scale: '0～100℃',
  fault: '反应很慢或偏低：探头没有插到位，或套管里有空隙。',
  caution: '探头要插进被测的介质，不要碰到管壁和加热器。',
}
const PRESSURE: Measure = {
  purpose: '把水、油或气体的压力变成标准信号，送给 PLC、仪表或变频器，例如恒压供水。',
  principle: '压力使膜片变形，膜片上的电阻随着改变，',
  scale: '0～50MPa',
  fault: '读数不变：取压口堵塞，或前面的阀门没有打开。',
  caution: '拆装以前先关阀、泄压；量程要留余量，防止水锤打坏膜片。',
}

/**
 * The signal is proportional from zero: at 25℃ on the 0～100℃ scale OUT gives 2.5V, and 25MPa of
 * 50MPa gives 5V.
 */
const voltage = ({ purpose, principle, scale, fault, caution }: Measure): ComponentPage => ({
  purpose: `${purpose}本型输出 0～10V 电压。`,
  principle: `${principle}内部电路把它放大，变成与被测值成正比的电压：量程 ${scale} 对应 0～10V，量到一半就是 5V。`,
  terminals: [
    ['+24V', '电源正极'],
    ['0V', '电源负极，也是信号的负端'],
    ['OUT', '0～10V 信号正端'],
  ],
  wiring:
    '+24V、0V 接开关电源，OUT 接模拟量输入的正端，输入的负端与 0V 相连。在面板上点一下它，选择一个测量值，就能看到输出信号怎样变化。',
  faults: ['没有信号：先量电源，再量 OUT 与 0V 之间的电压。', fault, '显示值差一截：接收端的量程设置与它不一致。'],
  cautions: [
    '接收端要设成 0～10V 电压输入。',
    '电压信号不宜走远，线长或干扰大时改用电流型。',
    '用屏蔽线，不要与动力线捆在一起。',
    caution,
  ],
})

/**
 * The signal starts at 4mA, so the span is 16mA: 25℃ of 100℃ gives 4 + 16 × 0.25 = 8mA, and half
 * scale gives 12mA. A reading of zero current therefore cannot be a measured value and points to a
 * broken loop.
 */
const current = ({ purpose, principle, scale, fault, caution }: Measure): ComponentPage => ({
  purpose: `${purpose}本型输出 4～20mA 电流，只用两根线。`,
  principle: `${principle}内部电路据此调节回路里的电流：量程 ${scale} 对应 4～20mA，量到一半就是 12mA。最低的 4mA 供它自己工作，所以供电和信号共用两根线；电流变成零，就是断线了。`,
  terminals: [
    ['+24V', '电源正极'],
    ['OUT', '电流从这里流出，接模拟量输入'],
  ],
  wiring:
    '24V 正极接 +24V，从 OUT 流出的电流进入模拟量输入的电流端，再从输入的负端回到 24V 负极，三者串成一圈。在面板上点一下它，选择一个测量值，就能看到输出电流怎样变化。',
  faults: ['电流为零：断线、极性接反或没有 24V。', fault, '显示值差一截：接收端的量程设置与它不一致。'],
  cautions: ['接收端要设成 4～20mA 电流输入。', '用屏蔽线，屏蔽层只在一端接地。', caution],
})

export const transmitters = {
  PressureTransmitterSprite: voltage(PRESSURE),
  PressureTransmitterMASprite: current(PRESSURE),
  TemperatureTransmitterSprite: voltage(TEMPERATURE),
  TemperatureTransmitterMASprite: current(TEMPERATURE),
} satisfies ComponentPages
