import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { CheckContext } from '#view/schematic/check/context.ts'
import type { Finding, Rule } from '#view/schematic/check/finding.ts'
import { contactsOf } from '#view/schematic/circuit/contacts.ts'
import { converterOutputs } from '#view/schematic/circuit/loads.ts'
import { sheetInput } from '#view/schematic/circuit/sheet.ts'
import { type SolverInput, settleCircuit, wireCircuit } from '#view/schematic/circuit/simulate.ts'
import { createDefaultDeviceState, type DeviceState, hasCoil } from '#view/schematic/model/device-state.ts'
import { isMomentary } from '#view/schematic/symbols/hands.ts'

/** Of a sheet with more buttons no pair is tried: the user waits for the answer. */
const MOST_BUTTONS = 12

/** Two start buttons that are pressed together must not pull in two contactors that join different phases. */
export const checkInterlocks: Rule = function* (context) {
  const contactors = context.devices.filter(({ deviceType, members }) => {
    const roles = members.map((id) => context.sheet.symbols.get(id)?.symbolRole)
    return deviceType === 'contactor' && roles.includes('coil') && roles.includes('main')
  })
  const buttons = findButtons(context)
  if (contactors.length < 2 || buttons.length < 2 || buttons.length > MOST_BUTTONS) return
  const circuit = wireCircuit(withoutIdleParts(switchedOn(context)))
  const rest = statesAtRest(context)
  const pushed = (id: string) => [id, { ...rest.get(id), manualState: true }] as const
  const press = (...pressed: string[]) =>
    settleCircuit(
      circuit,
      ({ stable, devices }, { net }) => ({
        isShort: stable && net.conflicts().length > 0,
        closed: new Set([...devices].flatMap(([id, { state }]) => (state.coilEnergized ? [id] : []))),
      }),
      { deviceStateOverrides: new Map([...rest, ...pressed.map(pushed)]) },
    )
  // What one button does alone is seen when it is pressed.
  const starters = buttons.filter((button) => {
    const { isShort, closed } = press(button)
    return !isShort && contactors.some(({ deviceId }) => closed.has(deviceId))
  })
  const told = new Set<string>()
  for (const [at, one] of starters.entries())
    for (const other of starters.slice(at + 1)) {
      const { isShort, closed } = press(one, other)
      const together = contactors.filter(({ deviceId }) => closed.has(deviceId))
      const names = together.map(({ tagName }) => tagName).join('、')
      if (!isShort || together.length < 2 || told.has(names)) continue
      told.add(names)
      yield missing(
        names,
        [one, other].map((id) => context.sheet.deviceRegistry.get(id)!.tagName),
        together.flatMap(({ members }) => members),
      )
    }
}

const missing = (contactors: string, buttons: readonly string[], [first, ...others]: readonly string[]): Finding => ({
  severity: 'warning',
  category: '电源冲突',
  title: `${contactors} 缺少互锁`,
  detail: `同时按下 ${buttons.join(' 和 ')}，${contactors} 会一起吸合，主触头造成短路。`,
  suggestedAction: '在每个线圈的回路里串入对方接触器的常闭触点。',
  symbolId: first,
  relatedSymbolIds: others,
})

/** The devices of push buttons that close something. */
const findButtons = ({ devices, sheet }: CheckContext): string[] =>
  devices
    .filter(({ deviceType, members }) => {
      const symbols = members.flatMap((id) => sheet.symbols.get(id) ?? [])
      return (
        deviceType === 'switch' &&
        symbols.some(isMomentary) &&
        symbols.some((symbol) => contactsOf(symbol).some(({ when }) => when === 'device.noClosed'))
      )
    })
    .map(({ deviceId }) => deviceId)

/** The circuit with its breakers closed. */
function switchedOn({ sheet }: CheckContext): SolverInput {
  const input = sheetInput(sheet)
  const symbols = input.symbols.map((symbol) =>
    /^(rcd|circuit_breaker_with_protection)_/.test(symbol.symbolType)
      ? { ...symbol, conductors: contactsOf({ symbolType: symbol.symbolType, switchState: 'on' }) }
      : symbol,
  )
  return { ...input, symbols }
}

/** The same for the contactors, and solved the sooner: lamps and motors switch nothing, and wires end where they lead. */
function withoutIdleParts({ devices, symbols, lines }: SolverInput): SolverInput {
  const working = symbols.filter(
    ({ conductors, originPower, load }) =>
      conductors.length > 0 || originPower || load === 'coil' || converterOutputs(load, null).length > 0,
  )
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  const ends = new Map<string, string>()
  const wires = working
    .flatMap(({ pinIds }) => pinIds)
    .flatMap((id) => {
      const startPinId = ends.get(find(id))
      if (startPinId === undefined) ends.set(find(id), id)
      return startPinId === undefined ? [] : [{ id, startPinId, endPinId: id }]
    })
  return { devices, symbols: working, lines: wires }
}

/** Nothing has pulled in yet, and the breakers are closed. Other switches stay as they are. */
const statesAtRest = ({ devices }: CheckContext): Map<string, Partial<DeviceState>> =>
  new Map(
    devices.map(({ deviceId, deviceType, state: { manualState } }) => [
      deviceId,
      {
        ...createDefaultDeviceState(),
        delayedEnergized: false,
        manualState: /breaker|isolation/.test(deviceType) || (manualState && !hasCoil(deviceType)),
      },
    ]),
  )
