/*
 * Builds the study pages of surge protectors with one to four protected lines. The principle,
 * faults and most cautions hold for all of them, so the builder keeps these and the entries name
 * the conductors and where the branches are taken. Connection in parallel is the point to
 * preserve: the device diverts a surge to earth and carries almost no current otherwise.
 */
import type { ComponentPage, ComponentPages } from './page.ts'

interface Kind {
  /**
   * Marks with a space between, without PE: the builder adds PE as a row of its own, so naming it
   * here would list it twice.
   */
  lines: string
  what: string
  purpose: string
  wiring: string
}

const surgeProtector = ({ lines, what, purpose, wiring }: Kind): ComponentPage => ({
  purpose: `防止雷电和操作引起的瞬间高电压沿线路进来，打坏电器。${purpose}`,
  principle:
    '里面主要是压敏电阻。平时电压正常，它近似绝缘，几乎没有电流；过电压一到，它立刻导通，把浪涌电流引入大地，过后自动恢复。',
  terminals: [
    [lines, what],
    ['PE', '接地端，接到地排'],
  ],
  wiring: `${wiring}它是并联的，不能串在线路里。PE 接地排，引线要短而直。在面板上它平时不导通，只检查接线：PE 误接到带电的线上，会提示“漏电”。`,
  faults: [
    '指示窗由绿变红：已经失效，用电照常，但没有防雷作用了，要更换。',
    '它前面的保护器跳开：压敏电阻老化短路，换新的再合闸。',
    '测线路绝缘时读数偏低：没有先把它断开。',
  ],
  cautions: [
    '前面要装熔断器或专用后备保护器，防止它短路时起火。',
    '它不防过载和短路，也受不了长时间的过电压。',
    '雷雨季节以前和雷击以后，都要看一看指示窗。',
  ],
})

export const surgeProtectors = {
  Surge1PProtectorSprite: surgeProtector({
    lines: 'L',
    what: '相线',
    purpose: '单极，保护一根相线；几只组合起来，也能保护多相线路。',
    wiring: '从进线断路器后面的相线分出一根，经后备保护接 L。',
  }),
  Surge2PProtectorSprite: surgeProtector({
    lines: 'L N',
    what: '相线和中性线，不要接错位置',
    purpose: '两极，用于 220V 单相线路，相线和中性线都受保护。',
    wiring: '从进线断路器后面的相线、中性线各分出一根，经后备保护接 L、N。',
  }),
  Surge3PProtectorSprite: surgeProtector({
    lines: 'L1 L2 L3',
    what: '三根相线',
    purpose: '三极，用于没有中性线的三相线路，例如只带电动机的配电箱。',
    wiring: '从进线断路器后面的三根相线各分出一根，经后备保护接 L1、L2、L3。',
  }),
  Surge4PProtectorSprite: surgeProtector({
    lines: 'L1 L2 L3 N',
    what: '三根相线和中性线，N 的位置不能接错',
    purpose: '四极，用于中性线和保护线分开的三相线路，是配电箱里最常见的一种。',
    wiring: '从进线断路器后面的三根相线和中性线各分出一根，经后备保护接 L1、L2、L3、N。',
  }),
} satisfies ComponentPages
