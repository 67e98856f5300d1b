/** With this a new schematic opens: a supply, a breaker, a contactor and a motor one below the other, not yet wired. */
const atRest = {
  manualState: false,
  coilEnergized: false,
  tripped: false,
  derivedContacts: {
    switchClosed: false,
    mainClosed: false,
    noClosed: false,
    ncClosed: true,
    frNoClosed: false,
    frNcClosed: true,
    timeDelayNoClosed: false,
    timeDelayNcClosed: true,
  },
}

/**
 * The binding key joins type and tag, as in 'contactor:KM1', so two devices of one type need
 * different tags.
 */
const device = (deviceId: string, deviceType: string, tag: string) => ({
  deviceId,
  deviceType,
  tagName: tag,
  bindingKey: `${deviceType}:${tag}`,
  displayTag: tag,
})

/**
 * Spread both into the device list and into the symbol, so the two entries share one deviceId.
 */
const breaker = device('PrQD7Aq', 'circuit_breaker', 'QF1')
const contactor = device('WgXOIwV', 'contactor', 'KM1')

/** The ids of a symbol's terminals follow from its own. */
const symbol = (id: string, symbolType: string, symbolRole: string, x: number, y: number, pins: number, more = {}) => ({
  id,
  symbolType,
  symbolRole,
  groupIndex: 1,
  x,
  y,
  rotation: 0,
  pinIds: Array.from({ length: pins }, (_, pin) => `${id.slice(0, 5)}p${pin}`),
  ...more,
})

/**
 * One terminal each: '44Lor6a' gets the pin '44Lorp0'. Only the first five characters of an id are
 * used, so they must differ between symbols.
 */
const source = (id: string, originPower: string, x: number, y: number) =>
  symbol(id, 'power', 'origin', x, y, 1, { originPower })

/**
 * A device's members are ids of entries under symbols, so an id has to change in both places. The
 * motor and the supplies belong to no device and stand under symbols only.
 */
export const SampleSchemaScene = JSON.stringify({
  name: 'schem-frame',
  version: 1,
  devices: [
    { ...breaker, state: atRest, members: ['EysHMkh'] },
    { ...contactor, state: atRest, members: ['M2u2c08'] },
  ],
  symbols: [
    source('44Lor6a', 'L1', 28, 28),
    source('N5phver', 'L2', 70, 28),
    source('Dh9ykRv', 'L3', 112, 28),
    source('YxtRVyA', 'N', 154, 28),
    symbol('EysHMkh', 'circuit_breaker_3p', 'switch', 42, 126, 6, breaker),
    symbol('M2u2c08', 'main_contact', 'main', 42, 224, 6, contactor),
    symbol('aXtVhsU', 'motor_3phase', 'motor', 49, 322, 4),
    source('m9VlHiA', 'PE', 126, 474),
  ],
  lines: [],
})
