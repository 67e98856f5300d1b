import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Finding, Rule } from '#view/schematic/check/finding.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { displayNameOf, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** What people write beside contactors that stand in for each other, and beside those that reverse a motor. */
const STANDING_IN = /备用|互备|双电源|市电|发电/
const REVERSING = /正转|反转|正反/

/** Of two contactors that lock each other out between the same wires one must exchange two phases. */
export const checkReversers: Rule = function* (context) {
  const words = context.symbols.map(({ docText = '', displayTag = '' }) => `${docText} ${displayTag}`).join(' ')
  if (STANDING_IN.test(words)) return
  // Without a word the drawing could mean either.
  const severity = REVERSING.test(words) ? 'warning' : 'info'
  const contactors = context.devices.flatMap((device) => readContactor(device, context) ?? [])
  for (const [at, one] of contactors.entries())
    for (const other of contactors.slice(at + 1)) {
      if (!turnsTheSameWay(one, other) || !locksOut(one, other, context) || !locksOut(other, one, context)) continue
      const motor = findMotor(one.main, context)
      if (motor) yield sameWay([one.device, other.device], displayNameOf(motor), severity)
    }
}

const sameWay = (devices: readonly DeviceRecord[], motor: string, severity: Finding['severity']): Finding => {
  const names = devices.map(({ tagName }) => tagName).join('、')
  const [first, ...others] = devices.flatMap(({ members }) => members)
  return {
    severity,
    category: '电机检查',
    title: `${names} 没有交换相序`,
    detail: `两个接触器互锁，给 ${motor} 接通的相序却一样：哪个吸合，它都朝同一个方向转。`,
    suggestedAction: '要正反转时，在其中一个接触器的进线侧或出线侧，对调任意两相。互为备用的两个接触器除外。',
    symbolId: first,
    relatedSymbolIds: others,
  }
}

interface Contactor {
  device: DeviceRecord
  coil: SchemaSymbol
  main: SchemaSymbol
  closed: ReadonlySet<SchemaSymbol>
  /** The conductors that its poles join. */
  poles: readonly (readonly [above: string, below: string])[]
}

function readContactor(device: DeviceRecord, context: CheckContext): Contactor | undefined {
  const symbols = context.membersOf(device.deviceId)
  const coil = symbols.find(({ symbolRole }) => symbolRole === 'coil')
  const [main, another] = symbols.filter(({ symbolRole }) => symbolRole === 'main')
  if (device.deviceType !== 'contactor' || !coil || !main || another) return undefined
  const poles = contactsOf(main).map(
    ({ from, to }) => [context.conductorOf(main, from), context.conductorOf(main, to)] as const,
  )
  const closed = symbols.filter((symbol) => contactsOf(symbol).some(({ when }) => when === 'device.ncClosed'))
  return { device, coil, main, closed: new Set(closed), poles }
}

/** Both lie between the same conductors, and no two phases are exchanged. */
function turnsTheSameWay({ poles }: Contactor, other: Contactor): boolean {
  if (new Set(poles.flat()).size < 6) return false
  const ways = poles.map(([above]) => {
    const pole = other.poles.find((pole) => pole.includes(above))
    return poles.findIndex(([, below]) => pole?.includes(below))
  })
  // With all three in turn a motor runs the same way, too.
  return ways.every((way, at) => way >= 0 && way === (ways[0]! + at) % 3)
}

/** Whether the second one's coil gets nothing while the first one has pulled in. */
function locksOut({ closed }: Contactor, { coil }: Contactor, context: CheckContext): boolean {
  const isFed = (without: ReadonlySet<SchemaSymbol>) => [0, 1].every((pin) => context.isFedWithout(coil, pin, without))
  return !isFed(closed) && isFed(new Set())
}

/** What its main contacts lead to by wires and overload relays. */
export function findMotor(main: SchemaSymbol, context: CheckContext): SchemaSymbol | undefined {
  const joined = context.joinedPins(
    main.pinList.map(({ id }) => id),
    { throughContacts: false },
  )
  const owners = [...joined].flatMap((id) => context.ownerOf(id)?.symbol ?? [])
  return owners.find(({ symbolRole }) => symbolRole === 'motor')
}
