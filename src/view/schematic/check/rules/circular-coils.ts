import type { ContactCondition } from '#catalogue/symbols/record.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import { about, type Finding, type Rule } from '#view/schematic/check/finding.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** Whether all that could feed the coil comes through such contacts of the device. */
export function dependsOn(
  coil: SchemaSymbol,
  deviceId: string | undefined,
  flags: readonly ContactCondition[],
  context: CheckContext,
): boolean {
  const contacts = context
    .membersOf(deviceId)
    .filter((symbol) => contactsOf(symbol).some(({ when }) => when && flags.includes(when)))
  const isFed = (without: readonly SchemaSymbol[]) =>
    [0, 1].every((pin) => context.isFedWithout(coil, pin, new Set(without)))
  return contacts.length > 0 && !isFed(contacts) && isFed([])
}

const CLOSING: readonly ContactCondition[] = ['device.noClosed', 'device.timeDelayNoClosed', 'device.mainClosed']

/** What a contactor may live by. A timer that begins to count when it is cut off isn't among it. */
const STARTS: Readonly<Record<string, ContactCondition>> = {
  timer: 'device.timeDelayNoClosed',
  contactor: 'device.noClosed',
}

/** Two coils of which each waits for the other, or one that cuts off the timer or the contactor by which it lives. */
export const checkCircularCoils: Rule = function* (context) {
  // Of one that waits for itself this is told already.
  const coils = context.symbols.filter(
    (symbol) => symbol.symbolRole === 'coil' && symbol.deviceId && !needs(symbol, symbol, context),
  )
  for (const [at, one] of coils.entries())
    for (const other of coils.slice(at + 1)) {
      if (one.deviceId === other.deviceId) continue
      if (needs(one, other, context) && needs(other, one, context)) yield waiting(one, other)
      for (const [coil, starter] of [
        [one, other],
        [other, one],
      ] as const) {
        const contact = STARTS[starter.deviceType ?? '']
        if (
          coil.deviceType === 'contactor' &&
          contact &&
          dependsOn(coil, starter.deviceId, [contact], context) &&
          dependsOn(starter, coil.deviceId, ['device.ncClosed'], context)
        )
          yield dropping(coil, starter)
      }
    }
}

const needs = (coil: SchemaSymbol, other: SchemaSymbol, context: CheckContext) =>
  dependsOn(coil, other.deviceId, CLOSING, context)

function waiting(one: SchemaSymbol, other: SchemaSymbol): Finding {
  const [a, b] = [one, other].map(displayNameOf)
  return {
    ...about(one, '线圈检查', {
      severity: 'warning',
      title: `与 ${b} 互相等待`,
      detail: `${a} 要等 ${b} 的触点闭合才能得电，${b} 又要等 ${a}：两个都永远不会吸合。`,
      suggestedAction: '检查触点编号：其中一个线圈要能由按钮直接启动。',
    }),
    relatedSymbolIds: [other.id],
  }
}

function dropping(coil: SchemaSymbol, starter: SchemaSymbol): Finding {
  const [a, b] = [coil, starter].map(displayNameOf)
  const words =
    starter.deviceType === 'timer'
      ? {
          title: '吸合后立即释放',
          detail: `${a} 一吸合，它的常闭触点就使 ${b} 断电；${b} 的延时触点随即断开，${a} 又失电。`,
          suggestedAction: `用 ${a} 的常开触点自锁，与 ${b} 的延时常开触点并联。`,
        }
      : {
          title: `线圈串入了 ${b} 的常开触点`,
          detail: `${b} 不吸合，${a} 就不能得电；${a} 一吸合，它的常闭触点又使 ${b} 断电：${a} 不能保持吸合。`,
          suggestedAction: `互锁要串入对方的常闭触点。要由 ${b} 启动 ${a} 的，用 ${a} 自己的常开触点自锁。`,
        }
  return { ...about(coil, '线圈检查', { severity: 'warning', ...words }), relatedSymbolIds: [starter.id] }
}
