/*
 * Turns a hand-ordered table of device types into the palette, an index by type name and a search.
 * While the module loads, `GROUPS` is mapped through `entryOf` to `PaletteCategoryList`, and the
 * index is built from that list, so these have to stand in this order. The search runs later and
 * filters the finished list without changing it, first by whole text and then, for Chinese
 * queries, by single characters. Both passes compare text only after `plain` has folded it, and
 * both return groups in palette order.
 */
import { DEVICES, type DeviceType } from './index.ts'
import type { DeviceRecord } from './record.ts'

/**
 * What the palette needs of a device record, copied out once at load.
 */
export interface PaletteEntry {
  readonly name: DeviceType
  /** Path of the thumbnail, see `pictureAddress`. */
  readonly thumb: string
  readonly title: string
  /**
   * The record's `code`, by which the search finds the device as well.
   */
  readonly abbreviation: string
  readonly letters: string
  /**
   * Other names, parted by single spaces, as in "电动机 马达"; empty when the record has none.
   */
  readonly alsoCalled: string
  /**
   * The key is absent, not undefined, when the record sets no limit.
   */
  readonly limit?: number
  /**
   * Can occur without `limit`, as in the PLC records, which all share one group name.
   */
  readonly limitGroup?: string
}

export interface PaletteGroup {
  /**
   * The group's Chinese name, such as "按钮操作", and not a single letter. The search matches it, so a
   * group's name finds its whole content.
   */
  readonly letter: string
  readonly key: string
  /** The picker offers to place the group's devices turned by -90 degrees. */
  readonly needRotation: boolean
  readonly data: readonly PaletteEntry[]
}

interface PaletteRow {
  key: string
  letter: string
  needRotation?: true
  /**
   * The type check catches a name that no device has. A device that is left out of every group
   * passes it and is noticed only by the palette test.
   */
  types: readonly DeviceType[]
}

/** The palette in the order in which it is shown. A type may stand in two groups. */
const GROUPS: readonly PaletteRow[] = [
  {
    key: 'OnOff',
    letter: '开关插座',
    types: [
      'ReceptacleSprite',
      'Receptacle3Sprite',
      'Receptacle4Sprite',
      'Receptacle5Sprite',
      'SpstSwitchSprite',
      'ReceptacleSpstSwitchSprite',
      'OnOffSprite',
      'ReceptacleSpdcSwitchSprite',
      'SpmtSwitchSprite',
      'DpdtSwitchSprite',
      'DpmtSwitchSprite',
      'TpdtSwitchSprite',
      'CardSwitchSprite',
      'FootSwitchOpenSprite',
      'FootSwitchCloseSprite',
      'VehicleRemoteSprite',
    ],
  },
  {
    key: 'PushButton',
    letter: '按钮操作',
    needRotation: true,
    types: [
      'SelfLockSwitchGreenSprite',
      'SelfLockSwitchRedSprite',
      'SelfLockSwitchBlackSprite',
      'SelfLockSwitchBlueSprite',
      'SelfLockSwitchWhiteSprite',
      'SelfLockSwitchYellowSprite',
      'SelfLockSwitchTwoNoSprite',
      'SelfLockSwitchTwoNcSprite',
      'TwoSwitchSprite',
      'ThreeSwitchSprite',
      'StopSwitchSprite',
      'RotarySwitchSprite',
      'RotarySwitch2Sprite',
      'ComplexSwitchGreenSprite',
      'ComplexSwitchRedSprite',
      'ComplexSwitchBlackSprite',
      'ComplexSwitchBlueSprite',
      'ComplexSwitchWhiteSprite',
      'ComplexSwitchYellowSprite',
      'ComplexSwitchTwoNoSprite',
      'ComplexSwitchTwoNcSprite',
      'RotaryUniversalSwitchASprite',
      'RotaryUniversalSwitchBSprite',
      'RotaryUniversalSwitchCSprite',
      'ReversingSwitchSprite',
    ],
  },
  {
    key: 'Protection',
    letter: '配电保护',
    types: [
      'AirSwitchSprite',
      'Air2PSwitchSprite',
      'Air3PSwitchSprite',
      'Air4PSwitchSprite',
      'Fuse1PSprite',
      'Fuse2PSprite',
      'Fuse3PSprite',
      'Fuse4PSprite',
      'Rcd1PNSprite',
      'Rcd2PSprite',
      'Rcd3PSprite',
      'Rcd3PNSprite',
      'Rcd4PSprite',
      'Surge1PProtectorSprite',
      'Surge2PProtectorSprite',
      'Surge3PProtectorSprite',
      'Surge4PProtectorSprite',
      'Ouvp2PSprite',
      'Ouvp4PSprite',
      'PhaseMonitorRelaySprite',
      'Isolation3PSwitchSprite',
      'Isolation4PSwitchSprite',
      'CircuitBreaker3PSprite',
      'CircuitBreaker4PSprite',
      'MotorIntegratedProtectorNcSprite',
      'MotorIntegratedProtectorNoSprite',
      'MotorIntegratedProtectorNcJd8Sprite',
    ],
  },
  {
    key: 'Control',
    letter: '控制器件',
    types: [
      'AcNoContactorSprite',
      'AcNcContactorSprite',
      'AcContactorSprite',
      'AcA1ContactorSprite',
      'AcNo3ContactorSprite',
      'AcNc3ContactorSprite',
      'HomeAc2NoContactorSprite',
      'HomeAc1Nc1NoContactorSprite',
      'ThermalRelaySprite',
      'ThermalRelay1Sprite',
      'IntermediateRelayAc8Sprite',
      'IntermediateRelayAc14Sprite',
      'IntermediateRelayDc8Sprite',
      'IntermediateRelayDc14Sprite',
      'IntermediateRelay1Sprite',
      'IntermediateRelay2Sprite',
      'OnDelayTimeRelaySprite',
      'OffDelayTimeRelaySprite',
      'OnDelayRelaySprite',
      'OffDelayRelaySprite',
      'LiquidLevelRelaySprite',
      'SafetyRelay1Sprite',
      'SolidStateRelaySprite',
      'PotentiometerSprite',
      'TimeSwitchSprite',
      'TemperatureControllerSprite',
      'TemperatureControllerSsrSprite',
    ],
  },
  {
    key: 'Vfd',
    letter: '变频调速',
    types: [
      'VFDSprite',
      'ACS510Sprite',
      'V20Sprite',
      'MS300Sprite',
      'MD200Sprite',
      'BrakingResistorSprite',
      'TachometerSprite',
      'PotentiometerSprite',
      'TemperatureTransmitterSprite',
      'TemperatureTransmitterMASprite',
      'PressureTransmitterSprite',
      'PressureTransmitterMASprite',
      'ThreePhaseMotorSprite',
    ],
  },
  {
    key: 'Plc',
    letter: 'PLC运动',
    types: [
      'Plc2Sprite',
      'Plc2ST40Sprite',
      'Plc3umrSprite',
      'Plc3umtSprite',
      'StepperDriverSprite',
      'StepperMotorSprite',
      'StepperSlideSprite',
    ],
  },
  {
    key: 'Lamp',
    letter: '负载设备',
    types: [
      'ThreePhaseMotorSprite',
      'SinglePhaseMotorSprite',
      'TwoSpeedMotorSprite',
      'AsyncMotorSprite',
      'VibratingMotorSprite',
      'LampSprite',
      'LampTubeSprite',
      'RedLightSprite',
      'GreenLightSprite',
      'BlueLightSprite',
      'YellowLightSprite',
      'WhiteLightSprite',
      'BuzzerSprite',
      'SolenoidValveSprite',
      'SolenoidValve2Sprite',
      'SolenoidWaterValveSprite',
      'HeatingTubeSprite',
      'ElectronicBallastSprite',
      'InductiveBallastSprite',
      'GlowStarterSprite',
    ],
  },
  {
    key: 'SensorDetection',
    letter: '传感检测',
    types: [
      'ProximitySensorSprite',
      'ProximityNPNSensorSprite',
      'ProximityNPNSensor4WireSprite',
      'ProximityPNPSensorSprite',
      'ProximityPNPSensor4WireSprite',
      'EContactGaugeSprite',
      'PhotoElectricSensorSprite',
      'PhotoElectricNPNSensorSprite',
      'PhotoElectricPNPSensorSprite',
      'FloatSwitchSprite',
      'LimitCompSwitchSprite',
      'LimitSwitchSprite',
      'LimitSwitch2Sprite',
      'GratingNcSprite',
      'GratingNoSprite',
      'TemperatureTransmitterSprite',
      'TemperatureTransmitterMASprite',
      'PressureTransmitterSprite',
      'PressureTransmitterMASprite',
    ],
  },
  {
    key: 'Meters',
    letter: '电源仪表',
    types: [
      'SpemSprite',
      'SpemDcSprite',
      'SpemTcSprite',
      'InstrumentTransformerSprite',
      'AmmeterSprite',
      'VoltmeterSprite',
      'SwitchPowerSprite',
      'ControlTransformerSprite',
      'AutoTransformerSprite',
      'TachometerSprite',
    ],
  },
  {
    key: 'DinRailTerminal',
    letter: '导轨端子',
    needRotation: true,
    types: [
      'DinRailSprite',
      'DinRailTerminalGraySprite',
      'DinRailTerminalBlackSprite',
      'DinRailTerminalGreenSprite',
      'DinRailTerminalBlueSprite',
      'DinRailTerminalYellowSprite',
      'DinRailTerminalRedSprite',
      'NBarSprite',
      'PEBarSprite',
      'TerminalBlock2PSprite',
      'TerminalBlock3PSprite',
      'TerminalBlock4PSprite',
      'TerminalBlock5PSprite',
      'TerminalBlock6PSprite',
      'TerminalStripHorizontalSprite',
      'TerminalStripVerticalSprite',
      'WireConnector1pSprite',
      'WireConnector2pSprite',
      'WireConnector3pSprite',
    ],
  },
  {
    key: 'Others',
    letter: '文字图片',
    types: ['TextSprite', 'ImageSprite'],
  },
]

/**
 * Called afresh for each place in the table, so a type that stands in two groups has two equal but
 * separate entries.
 */
const entryOf = (name: DeviceType): PaletteEntry => {
  // Reading the record as the general `DeviceRecord` makes the optional fields available, though
  // many records lack them; the defaults spare the search a check for undefined.
  const { images, thumb, title, code, letters = '', alsoCalled = '', limit, limitGroup }: DeviceRecord = DEVICES[name]
  // `thumb` in the record is a key of `images`, not a path, and is resolved here. A limit of 0 is
  // kept, whereas an empty `limitGroup` is dropped like a missing one.
  return {
    name,
    thumb: images[thumb]!,
    title,
    abbreviation: code,
    letters,
    alsoCalled,
    ...(limit !== undefined && { limit }),
    ...(limitGroup && { limitGroup }),
  }
}

/**
 * Built once at load. The order of groups and entries is that of the table, and a missing
 * `needRotation` becomes false.
 */
export const PaletteCategoryList: readonly PaletteGroup[] = GROUPS.map(({ key, letter, needRotation, types }) => ({
  letter,
  key,
  needRotation: needRotation ?? false,
  data: types.map(entryOf),
}))

/** Every type that can be placed or loaded, by name. */
export const PaletteIndex: ReadonlyMap<string, PaletteEntry> = new Map(
  PaletteCategoryList.flatMap(({ data }) => data.map((entry) => [entry.name, entry])),
)

/**
 * The groups and entries whose group, title, other names, type name or search code holds the query, or whose letters it
 * is: KM finds contactors, and so does KM1. When there are none, those whose group, title and other names have all its
 * characters, as people say "空开" for "空气开关" and "红色按钮" for "自锁按钮(红)". Only letters and digits count: nobody types
 * brackets.
 */
export const searchPalette = (query: string): readonly PaletteGroup[] => {
  const wanted = plain(query)
  // Also reached by a query of nothing but spaces or brackets. Without this line the empty text
  // would be contained in every name.
  if (!wanted) return PaletteCategoryList
  // Drops a device number from the end: "km1" becomes "KM". Only the comparison with `letters`
  // uses this form, so digits still count in titles, as in "空气开关3P".
  const asLetters = wanted.toUpperCase().replace(/\d+$/, '')
  // `letters` has to match as a whole, the other texts only in part. The other names are split
  // first, so that a query can't match across the border between two of them. A hit on the group's
  // name or key takes in all its entries.
  const found = pick(
    ({ letter, key }, { title, name, abbreviation, letters, alsoCalled }) =>
      letters === asLetters ||
      [letter, key, title, name, abbreviation, ...alsoCalled.split(' ')].some((text) => plain(text).includes(wanted)),
  )
  // The second pass needs at least two Chinese characters at the start. Scattered Latin letters
  // would fit far too many names by chance.
  if (found.length > 0 || !/^\p{Script=Han}{2}/u.test(wanted)) return found
  // Removes the first "色" only: "红色按钮" leaves 红, 按 and 钮, which can all be found in "自锁按钮(红)".
  const characters = [...wanted.replace('色', '')]
  return pick(({ letter }, { title, alsoCalled }) => {
    // Group, title and other names are joined, so the characters may come from different ones:
    // "三相马达" fits the three-phase motor with 三相 from its title and 马达 from its other names. Order
    // and repetition don't count.
    const words = plain(letter + title + alsoCalled)
    return characters.every((character) => words.includes(character))
  })
}

/**
 * Query and catalogue text both have to pass through this, or they can't meet: " KQKG1P " becomes
 * "kqkg1p" and "3U(继电器输出)" becomes "3u继电器输出".
 */
const plain = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/**
 * Filters into new group objects and drops the groups left empty, while the entries stay the same
 * objects as in the palette. A type that stands in two groups can be found in both.
 */
const pick = (matches: (group: PaletteGroup, entry: PaletteEntry) => boolean) =>
  PaletteCategoryList.map((group) => ({ ...group, data: group.data.filter((entry) => matches(group, entry)) })).filter(
    ({ data }) => data.length > 0,
  )
