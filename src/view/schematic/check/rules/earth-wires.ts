import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Rule } from '#view/schematic/check/finding.ts'

/** What protects must never be switched off: no contact and no fuse lies between a terminal and the earth. */
export const checkEarthWires: Rule = function* (context) {
  for (const symbol of context.symbols) {
    const id = symbol.pinList[SYMBOLS[symbol.symbolType].pins.findIndex(({ mark }) => mark === 'PE')]?.id
    if (!id || !isEarthed(context, id, true) || isEarthed(context, id, false)) continue
    yield about(symbol, '接线完整性', {
      severity: 'warning',
      title: '保护接地线经过开关或熔断器',
      detail: '接地线一断开，外壳就失去保护，漏电时会使人触电。PE 线上不允许装开关、触点和熔断器。',
      suggestedAction: '用导线把接地端子直接接到 PE。',
    })
  }
}

function isEarthed(context: CheckContext, from: string, isInterrupted: boolean): boolean {
  const isFuse = (id: string) => {
    const place = context.ownerOf(id)
    return place !== undefined && SYMBOLS[place.symbol.symbolType].guard === 'fuse'
  }
  const joined = context.joinedPins([from], {
    throughContacts: isInterrupted,
    avoids: isInterrupted ? undefined : isFuse,
  })
  return [...joined].some((id) => context.sheet.pinManager.get(id)?.originPower === 'PE')
}
