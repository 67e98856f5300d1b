// How a wiring is judged. Each stage knows other forms of the reference that are as right, and takes the one nearest to what
// the user has drawn; what is left between the two are the faults. In this order:
//   1. compare-wirings.ts: the same terminals are joined, by whatever wires.
//   2. pin-mapping.ts, also within all that follow: a contact, coil or clamp in place of another one that does the same.
//   3. equal-circuits.ts, `turnSwitches`: two-way switches fed from the other end.
//   4. equal-feeds.ts: the main circuit in another order, its supply in turn, overload contacts in neutral.
//   5. equal-circuits.ts, `orderRows`: contacts in a row in another order. equal-feeds.ts, `changePhases`: other phases.
//   6. own-ways.ts: any control circuit of a motor that does the same work, as same-work.ts finds by working both.
// The last one says whether a control circuit is right, those before it what to say when it isn't: one mistake in an unusual
// order is told as one, not as ten. Main circuits, phases and two-way switches are judged by those before it alone.
import {
  buildPinMetaMap,
  collectBridgedPinEdges,
  collectChangeovers,
  collectContacts,
  collectEqualParts,
  isJunction,
  type LabelledPanel,
  type PinMeta,
} from '#catalogue/devices/pin-labels.ts'
import { joinWires, OVERLOAD_WIRE_COUNT, type PinWire, pinsOfWires, remapWires } from '#catalogue/devices/wire-sets.ts'
import type { PinOwner, VerifyFinding, VerifyResult } from '#view/wiring/commands.ts'
import { readWires } from '#view/wiring/scene/read-scene.ts'
import { compareWirings } from './compare-wirings.ts'
import { orderRows, turnSwitches } from './equal-circuits.ts'
import { changePhases, moveOverloadContacts, reorderLine, turnSupply } from './equal-feeds.ts'
import { followUser } from './own-ways.ts'
import { findBestPinMapping } from './pin-mapping.ts'

interface UserWire extends PinWire {
  id: string
}

const WORDS = {
  wrong: { typeStr: '错接', actionStr: '之间接错' },
  missing: { typeStr: '少接', actionStr: '之间未连接' },
  extra: { typeStr: '多接', actionStr: '之间多连了线' },
}

/**
 * Compares the wires of a scene with a reference over the same devices. Two wirings are equal when they join the same
 * terminals, whatever wires they use. The worst findings come first. No answer for a text that is no scene.
 */
export function WiringChecker(
  sceneJson: string,
  circuit: LabelledPanel,
  originalLines: readonly PinWire[],
  pinToComponentMap: Readonly<Record<string, PinOwner>>,
): VerifyResult | null {
  const user = readUserWires(sceneJson)
  if (!user) return null
  const { correct, wrong, missing, extra } = compareByWork(originalLines, user, circuit)

  const metas = buildPinMetaMap(circuit)
  const ownerOf = (pin: string) => (Object.hasOwn(pinToComponentMap, pin) ? pinToComponentMap[pin] : undefined)
  const markOf = (pin: string) => {
    const meta = metas.get(pin)
    return meta && { label: meta.label }
  }
  const startOf = (pin: string) => ({ startPinId: pin, startComp: ownerOf(pin), startPin: markOf(pin) })
  const between =
    (type: keyof typeof WORDS) =>
    ({ id, start, end }: PinWire & { id?: string }): VerifyFinding => ({
      type,
      ...WORDS[type],
      lineId: id,
      ...startOf(start),
      endPinId: end,
      endComp: ownerOf(end),
      endPin: markOf(end),
    })
  const crowded = findCrowdedPins(user, metas).map(
    ([pin, count]): VerifyFinding => ({
      type: 'overload',
      typeStr: '提示',
      actionStr: `上接了 ${count} 根线，建议改用端子排或接线柱汇接`,
      ...startOf(pin),
    }),
  )
  return {
    correct,
    wrong: wrong.length,
    missing: missing.length,
    extra: extra.length,
    details: [
      ...wrong.map(between('wrong')),
      ...missing.map(between('missing')),
      ...extra.map(between('extra')),
      ...crowded,
    ],
  }
}

/** A wire that is wrong at this contact may be right at another one that does the same, or in another order. */
function compareByWork(reference: readonly PinWire[], user: readonly UserWire[], circuit: LabelledPanel) {
  const bridges = collectBridgedPinEdges(circuit)
  const asNumbered = compareWirings(reference, user, bridges)
  if (asNumbered.wrong.length === 0) return asNumbered
  const equalParts = collectEqualParts(circuit)
  const findPins = (reference: readonly PinWire[]) => findBestPinMapping(reference, user, equalParts, bridges)
  const compare = (reference: readonly PinWire[], pins = findPins(reference)) =>
    compareWirings(remapWires(reference, pins), user, bridges)
  /** Of two forms with as many faults the one is better that exchanges fewer terminals: its advice is the plainer. */
  const countFaults = (reference: readonly PinWire[]) => {
    const pins = findPins(reference)
    const { wrong, missing } = compare(reference, pins)
    const exchanged = [...pins].filter(([pin, by]) => pin !== by).length
    return wrong.length + missing.length + exchanged / (pins.size + 1)
  }
  const userNets = joinWires<PinWire>([...bridges, ...user])
  const findPlaces = (reference: readonly PinWire[]) => {
    const pins = findPins(reference)
    return (pin: string) => userNets.rootOf(pins.get(pin) ?? pin)
  }

  const wired = pinsOfWires(user)
  const comparison = { countFaults, findPlaces, isWired: (pin: string) => wired.has(pin) }

  const contacts = collectContacts(circuit)
  let forms = [turnSwitches(reference, collectChangeovers(circuit), bridges, countFaults)]
  // Tried apart: a contact that only stands in another order may at first look better in neutral, or left out.
  for (const choose of [reorderLine, turnSupply, moveOverloadContacts])
    forms = [...new Set(forms.flatMap((form) => [form, choose(form, circuit, bridges, comparison)]))]
  let [best, fewest] = [reference, Number.POSITIVE_INFINITY]
  for (const form of forms) {
    const ordered = orderRows(form, contacts, bridges, countFaults)
    const finished = changePhases(ordered, circuit, bridges, comparison)
    const faults = countFaults(finished)
    if (faults < fewest) [best, fewest] = [finished, faults]
    if (fewest < 1) return compare(finished)
  }
  return compareWirings(followUser(remapWires(best, findPins(best)), user, circuit, bridges), user, bridges)
}

function readUserWires(sceneJson: string): UserWire[] | null {
  try {
    return readWires(sceneJson).map(({ id, data }) => ({ id, start: data.start, end: data.end }))
  } catch (error) {
    console.warn('Failed to parse configuration for verification:', error)
    return null
  }
}

/** Pins of devices that aren't made for joining wires, with the number of wires on them, the most first. */
function findCrowdedPins(wires: readonly PinWire[], metas: ReadonlyMap<string, PinMeta>): [string, number][] {
  const counts = new Map<string, number>()
  for (const { start, end } of wires) for (const pin of [start, end]) counts.set(pin, (counts.get(pin) ?? 0) + 1)
  return [...counts]
    .filter(([pin, count]) => {
      const meta = metas.get(pin)
      return count >= OVERLOAD_WIRE_COUNT && meta && !isJunction(meta.spriteType)
    })
    .sort(([, a], [, b]) => b - a)
}
