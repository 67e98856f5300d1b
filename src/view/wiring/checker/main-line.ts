import { type Device, isContactor, linePairs, type Net, type Nets, netOf } from './current-paths.ts'

/** How a net on the way to a contactor gets its phase. */
interface Feed {
  /** The net of the supply. */
  readonly phase: Net
  /** The devices that switch, protect or measure it up to there. */
  readonly behind: readonly string[]
}
interface Step extends Feed {
  readonly from?: Net
}

/** Whether these devices protect what hangs there: more fuses than those do no harm. */
export const isProtectedBy = (behind: readonly string[], devices: readonly string[]) =>
  devices.every((device, at) => device === behind[at]) &&
  behind.slice(devices.length).every((device) => device.startsWith('FU'))

/** The three phases on their way from the supply to the contactors. */
export function traceMainLine(nets: Nets, devices: readonly Device[]) {
  const steps = new Map<Net, Step>()
  const start = (starts: Nets, behind: readonly string[]) => {
    for (const net of starts) if (!steps.has(net)) steps.set(net, { phase: net, behind })
    // The map grows while it is walked.
    for (const [net, { phase, behind }] of steps)
      for (const device of devices) {
        const pairs = linePairs(device)
        for (const pair of pairs) {
          const side = pair.findIndex((pin) => net.includes(pin))
          const next = netOf(nets, pair[1 - side] ?? '')
          if (side < 0 || next.length === 0 || steps.has(next)) continue
          // Nothing is different on the other side of a transformer. Three single fuses do what one with three poles does.
          const by = pairs.length < 3 ? device.letters! : `${device.letters} ${device.pins[0]}`
          steps.set(next, { phase, behind: device.primary.length > 0 ? behind : [...behind, by], from: net })
        }
      }
  }
  const isSupply = (pin: string) => !devices.some(({ pins }) => pins.includes(pin))
  start(
    nets.filter((net) => net.some(isSupply)),
    [],
  )
  const feeds = new Map<Net, Feed>()
  for (const { poles } of devices.filter(isContactor)) {
    const trio = poles.map(([above]) => netOf(nets, above))
    // It may be fed by another contactor.
    start(
      trio.filter(({ length }) => length > 0),
      trio.flat(),
    )
    const phases = trio.map((net) => steps.get(net)?.phase)
    if (phases.includes(undefined) || new Set(phases).size < 3) continue
    for (const end of trio)
      for (let net: Net | undefined = end; net; net = steps.get(net)?.from) feeds.set(net, steps.get(net)!)
  }

  const phases = new Set([...feeds.values()].map(({ phase }) => phase))
  const line = devices.flatMap((device) =>
    isContactor(device)
      ? device.poles.map(([above]) => above)
      : linePairs(device)
          .filter((pair) => pair.every((pin) => feeds.has(netOf(nets, pin))))
          .flat(),
  )
  return {
    feeds,
    /** Those through which it runs. */
    pins: new Set([...line, ...[...phases].flat().filter(isSupply)]),
    /** Where a circuit that hangs on it ends: there, or at the neutral. */
    isShared: (net: Net) => feeds.has(net) || (steps.has(net) && !phases.has(steps.get(net)!.phase)),
  }
}
