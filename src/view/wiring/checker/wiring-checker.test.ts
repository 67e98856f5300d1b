/*
 * Runs the wiring checker on small exercises written as text and compares its findings and counts
 * with expected ones. An exercise names its devices and the wires of the reference; a string of
 * changes turns that reference into the drawn wiring. The path is the same in most tests: redraw
 * makes the drawn text, check builds sprites, pin owners and a scene from it and calls the
 * checker, and report flattens the details into lines. The tables hold other right ways, faults,
 * single mistakes on top of another right way, and counts. The exercises are shared constants,
 * some derived from others by text replacement, so a change to STARTER reaches several of them and
 * the rows that quote its wires.
 */
import { expect, test, vi } from 'vitest'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import { getPinLabel } from '#catalogue/devices/pin-labels.ts'
import type { VerifyResult } from '#view/wiring/commands.ts'
import { WiringChecker } from './wiring-checker.ts'

/**
 * One task: the devices on the panel and the reference wiring, as text. Wires are separated by
 * single spaces and the two ends of a wire by "~", so no pin label used here may contain either.
 */
interface Exercise {
  /**
   * The key becomes the part of a pin's id before the dot: device K with the label "1/L1" has the
   * pin "K.1/L1". Supplies such as L1 or N belong to no device and appear in the wires alone.
   */
  devices: Record<string, DeviceType>
  /** "L~H.N": a supply and the terminal N of device H. */
  wires: string
}

/** A motor on a contactor with a stop and a start button, held by the contactor's own contact. */
const STARTER: Exercise = {
  devices: {
    K: 'AcNoContactorSprite',
    M: 'ThreePhaseMotorSprite',
    S1: 'StopSwitchSprite',
    S2: 'ComplexSwitchGreenSprite',
  },
  wires:
    'L1~K.1/L1 L2~K.3/L2 L3~K.5/L3 K.2/T1~M.U K.4/T2~M.V K.6/T3~M.W L~S1.11/NC S1.12/NC~S2.23/NO S1.12/NC~K.13/NO ' +
    'S2.24/NO~K.A1 K.14/NO~K.A1 K.右上A2~N',
}
/** The same with a contactor that has two such contacts. */
const STARTER_2: Exercise = {
  devices: { ...STARTER.devices, K: 'AcContactorSprite' },
  wires: STARTER.wires.replaceAll('K.13/', 'K.53/').replaceAll('K.14/', 'K.54/').replaceAll('右上A2', 'A2'),
}
/** The same with an overload relay, whose contact comes first in the control circuit. */
const PROTECTED: Exercise = {
  devices: { ...STARTER.devices, F: 'ThermalRelaySprite' },
  wires: STARTER.wires
    .replace(
      'K.2/T1~M.U K.4/T2~M.V K.6/T3~M.W',
      'K.2/T1~F.1/L1 K.4/T2~F.3/L2 K.6/T3~F.5/L3 F.2/T1~M.U F.4/T2~M.V F.6/T3~M.W',
    )
    .replace('L~S1.11/NC', 'L~F.95/NC F.96/NC~S1.11/NC'),
}
/**
 * Five wires go and five come. Current then runs from L through the start button or K.13 to K.14,
 * on to S1.11 and from S1.12 to K.A1. The stop button still breaks both ways to the coil, which is
 * why this counts as the same work.
 */
const STOP_LAST =
  '-L~S1.11/NC -S1.12/NC~S2.23/NO -S1.12/NC~K.13/NO -S2.24/NO~K.A1 -K.14/NO~K.A1 ' +
  '+L~S2.23/NO +S2.23/NO~K.13/NO +K.14/NO~S2.24/NO +S2.24/NO~S1.11/NC +S1.12/NC~K.A1'
/**
 * The neutrals of both lamps reach N through the bar alone: B.N1, B.N2 and B.N3 have no wire
 * between them, so the result depends on the bar's terminals being joined inside the device.
 */
const LAMPS: Exercise = {
  devices: { S: 'OnOffSprite', H1: 'LampSprite', H2: 'LampSprite', B: 'NBarSprite' },
  wires: 'L~S.进线端子L S.出线端子L1~H1.L S.出线端子L2~H2.L H1.N~B.N1 H2.N~B.N2 B.N3~N',
}
/** A lamp between two floors, with an intermediate switch between the other two. */
const STAIRS: Exercise = {
  devices: { S1: 'OnOffSprite', S2: 'SpmtSwitchSprite', S3: 'OnOffSprite', H: 'LampSprite' },
  wires:
    'L~S1.进线端子L S1.出线端子L1~S2.L1 S1.出线端子L2~S2.L2 S2.L11~S2.L22 S2.L12~S2.L21 ' +
    'S2.L11~S3.出线端子L1 S2.L12~S3.出线端子L2 S3.进线端子L~H.L H.N~N',
}
/**
 * L and the lamp change places at the common terminals of the first and last switch; the wires
 * between the floors stay as they are.
 */
const FED_FROM_THE_OTHER_END = '-L~S1.进线端子L -S3.进线端子L~H.L +L~S3.进线端子L +S1.进线端子L~H.L'
/**
 * The two lamps swap their ways of the switch. One of them is still lit in either position.
 */
const TWO_WAY_TURNED = '-S.出线端子L1~H1.L -S.出线端子L2~H2.L +S.出线端子L1~H2.L +S.出线端子L2~H1.L'
/**
 * The reference wires S1 and leaves S2 free, which lets a case use S2 in its place. Two buttons of
 * one type aren't interchangeable for the trainee, so that has to be told as wrong.
 */
const BUTTONS: Exercise = {
  devices: { S1: 'ComplexSwitchGreenSprite', S2: 'ComplexSwitchGreenSprite', H: 'LampSprite' },
  wires: 'L~S1.23/NO S1.24/NO~H.L H.N~N',
}
/**
 * The outputs are marked + and -, so unlike the ends of a contactor's coil they can't be
 * exchanged, even with a mere lamp behind them.
 */
const SUPPLY: Exercise = {
  devices: { G: 'SwitchPowerSprite', H: 'LampSprite' },
  wires: 'L~G.L N~G.N G.+V1~H.L G.-V1~H.N',
}
/**
 * Each way of the connector has an upper and a lower clamp that may be exchanged. The first way
 * feeds the coil's A1, the second its A2.
 */
const CONNECTOR: Exercise = {
  devices: { X: 'WireConnector2pSprite', K: 'AcA1ContactorSprite' },
  wires: 'L~X.第1路上方端子 X.第1路下方端子~K.A1 N~X.第2路上方端子 X.第2路下方端子~K.右上A2',
}
/** The reference joins two bridged clamps once more. */
const LOOP: Exercise = {
  devices: { K: 'AcNoContactorSprite' },
  wires: 'L~K.A1 K.右上A2~N K.右下A2~N K.右上A2~K.右下A2',
}
/** A relay's contact switches a lamp, which another contact of it tells of. */
const RELAY: Exercise = {
  devices: { K: 'IntermediateRelayDc8Sprite', H1: 'LampSprite', H2: 'GreenLightSprite' },
  wires: 'L~K.9/COM K.5/NO~H1.L K.1/NC~H2.X1 H1.N~N H2.X2~N K.14/A1+~L1 K.13/A2-~L2',
}
/**
 * Builds the breaker's pin names, incoming ones first and outgoing ones second, three of each.
 * Both are indexed by phase minus one: ENTRY[0] is "Q.第一个进线端子", where L1 arrives.
 */
const [ENTRY, EXIT] = ['进', '出'].map((side) => ['一', '二', '三'].map((nth) => `Q.第${nth}个${side}线端子`)) as [
  string[],
  string[],
]
/** Its motor stands beside the panel. */
const REVERSER: Exercise = {
  devices: { K1: 'AcNoContactorSprite', K2: 'AcNoContactorSprite', X: 'TerminalStripHorizontalSprite' },
  wires:
    'L1~K1.1/L1 L2~K1.3/L2 L3~K1.5/L3 K1.1/L1~K2.1/L1 K1.3/L2~K2.3/L2 K1.5/L3~K2.5/L3 ' +
    'K1.2/T1~X.第1组上端子 K1.4/T2~X.第2组上端子 K1.6/T3~X.第3组上端子 ' +
    'K1.2/T1~K2.6/T3 K1.4/T2~K2.4/T2 K1.6/T3~K2.2/T1',
}
/** With a breaker before it, and the motor on the panel. */
const BEHIND_BREAKER: Exercise = {
  devices: { ...REVERSER.devices, Q: 'Air3PSwitchSprite', X: 'ThreePhaseMotorSprite' },
  wires: REVERSER.wires
    .replace(/L(\d)~(K1\S+)/g, (_, phase, end) => `L${phase}~${ENTRY[phase - 1]} ${EXIT[phase - 1]}~${end}`)
    .replace(/X.第(\d)组上端子/g, (_, phase) => `X.${'UVW'[phase - 1]}`),
}
/** A contactor behind a main breaker, whose coil has a breaker of its own. */
const OWN_BREAKER: Exercise = {
  devices: { Q: 'Air3PSwitchSprite', Q2: 'AirSwitchSprite', K: 'AcNoContactorSprite', M: 'ThreePhaseMotorSprite' },
  wires:
    'L1~Q.第一个进线端子 L2~Q.第二个进线端子 L3~Q.第三个进线端子 Q.第一个出线端子~K.1/L1 Q.第二个出线端子~K.3/L2 Q.第三个出线端子~K.5/L3 K.2/T1~M.U K.4/T2~M.V K.6/T3~M.W ' +
    'Q.第一个出线端子~Q2.进线端子 Q2.出线端子~K.A1 K.右上A2~N',
}
/**
 * Moves the feed of the second breaker from the first outgoing pole of the main breaker to the
 * second. The coil then runs on L2 instead of L1, still behind both breakers.
 */
const OTHER_PHASE = '-Q.第一个出线端子~Q2.进线端子 +Q.第二个出线端子~Q2.进线端子'
/**
 * Phases may be exchanged before the drive but not behind it, where their order still reaches the
 * motor. The exercise serves for both cases.
 */
const DRIVE: Exercise = {
  devices: { V: 'MD200Sprite', M: 'ThreePhaseMotorSprite' },
  wires: 'L1~V.R L2~V.S L3~V.T V.U~M.U V.V~M.V V.W~M.W',
}
/**
 * Without reference wires nothing can be missing, so what remains is to judge the drawn ones. A
 * wire between two clamps of the same terminal gets no finding, but L on the coil does.
 */
const NOTHING: Exercise = { devices: { K: 'AcNoContactorSprite' }, wires: '' }
/** Six leads of a motor, all of them over two strips. */
const STRIPS: Exercise = {
  devices: { X1: 'TerminalStripHorizontalSprite', X2: 'TerminalStripHorizontalSprite', M: 'AsyncMotorSprite' },
  wires: ['L1~U1', 'L2~V1', 'L3~W1', 'L~U2', 'N~V2', 'E~PE']
    .map((lead, at) =>
      lead.replace(
        '~',
        `~X1.第${at + 1}组上端子 X1.第${at + 1}组下端子~X2.第${at + 1}组上端子 X2.第${at + 1}组下端子~M.`,
      ),
    )
    .join(' '),
}

/**
 * Reads "L~H.N" as a wire from L to H.N. Empty pieces are dropped, since an empty reference or an
 * empty string of changes leaves stray spaces in the text, and these would otherwise become wires
 * without ends.
 */
const wiresOf = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((wire) => ({ start: wire.split('~')[0]!, end: wire.split('~')[1]! }))

/**
 * Calls the checker as the app would, with a scene as text, the devices, the reference and the
 * owner of each pin.
 */
function check({ devices, wires }: Exercise, drawn: string) {
  // Pins are named by their label instead of a running number, so the tables stay readable. Labels
  // are counted from one, array places from zero, hence the added one.
  const sprites = Object.entries(devices).map(([id, type]) => ({
    id,
    type,
    pins: DEVICES[type].pins.map((_, at) => ({ id: `${id}.${getPinLabel(type, at + 1)}` })),
  }))
  // Supplies get no entry here, which is why a finding at L1 carries no device for that end.
  const owners = sprites.flatMap(({ id, pins }) => pins.map((pin) => [pin.id, { name: id, thumb: '' }]))
  // A drawn wire is a scene node of the type "Line" that keeps both pin ids beside its meta data.
  // Its own id is made of the same two ends.
  const children = wiresOf(drawn).map((ends) => ({
    id: `${ends.start}~${ends.end}`,
    data: { meta: { type: 'Line' }, ...ends },
  }))
  // The checker parses the scene itself, so it has to be handed over as a string.
  const scene = JSON.stringify({ name: 'frame', children })
  // Null is the answer to a scene that can't be parsed. This one comes straight from
  // JSON.stringify, so a result can be relied on.
  return WiringChecker(scene, { sprites }, wiresOf(wires), Object.fromEntries(owners))!
}

/** As the trainee reads it. */
const report = (exercise: Exercise, drawn: string) =>
  check(exercise, drawn).details.map(({ typeStr, actionStr, startPinId, endPinId }) =>
    [typeStr, startPinId, endPinId, actionStr].filter(Boolean).join(' '),
  )

/** "-" takes a wire of the reference away, "+" draws one before all others. */
function redraw(wires: string, changes: string) {
  // A set keeps the order of insertion, so the wires that stay are still in the reference's order.
  const drawn = new Set(wires.split(' '))
  // Filtering also takes wires away: delete answers true for a wire that was there, and its change
  // is dropped from the list. The match is by text, so "-" must name the ends in the order in
  // which they were written; a change that finds no wire stays in the list and is drawn like an
  // added one. This has to run before the set is spread below.
  const added = changes.split(' ').filter((change) => change.startsWith('+') || !drawn.delete(change.slice(1)))
  // With "A~B C~D" and the changes "-A~B +E~F" the answer is "E~F C~D".
  return [...added.map((change) => change.slice(1)), ...drawn].join(' ')
}

// An empty list of findings means that the wiring is accepted. 错接 marks a wire between two nets of
// the reference, 多接 one that joins what is joined already, 少接 a joint that isn't there. Thus
// K.13/NO~S2.23/NO is one too many, as both already hang on S1.12/NC, while S1.11/NC~S2.23/NO
// bridges the stop button and is wrong. Wrong wires are listed before missing ones.
test.for<[what: string, exercise: Exercise, changes: string, findings: string[]]>([
  ['the same wires', STARTER, '', []],
  ['the same nets by other wires', STARTER, '-S1.12/NC~K.13/NO +S2.23/NO~K.13/NO', []],
  ['a contact turned round', STARTER, '-S1.12/NC~K.13/NO -K.14/NO~K.A1 +S1.12/NC~K.14/NO +K.13/NO~K.A1', []],
  ['the other clamp of A2', STARTER, '-K.右上A2~N +K.右下A2~N', []],
  ['the other clamp of A1', CONNECTOR, "-X.第1路下方端子~K.A1 +X.第1路下方端子~K.A1'", []],
  [
    'the other clamps of a wire connector',
    CONNECTOR,
    '-L~X.第1路上方端子 -X.第1路下方端子~K.A1 +L~X.第1路下方端子 +X.第1路上方端子~K.A1',
    [],
  ],
  ['exchanged outgoing wires of a two-way switch', LAMPS, TWO_WAY_TURNED, []],
  ['the other equal contact', STARTER_2, '-S1.12/NC~K.53/NO -K.54/NO~K.A1 +S1.12/NC~K.84/NO +K.83/NO~K.A1', []],
  [
    'the other changeover as a whole, and a light turned round',
    RELAY,
    '-L~K.9/COM -K.5/NO~H1.L -K.1/NC~H2.X1 -H2.X2~N +L~K.12/COM +K.8/NO~H1.L +K.4/NC~H2.X2 +H2.X1~N',
    [],
  ],
  ['the stop button behind the start button and its holding contact', STARTER, STOP_LAST, []],
  [
    'phases crossed before the contactor and back behind it',
    STARTER,
    '-L1~K.1/L1 -L3~K.5/L3 -K.2/T1~M.U -K.6/T3~M.W +L1~K.5/L3 +L3~K.1/L1 +K.6/T3~M.U +K.2/T1~M.W',
    [],
  ],
  ['two-way switches fed from the other end', STAIRS, FED_FROM_THE_OTHER_END, []],
  ['other holes of a bar', LAMPS, '-B.N3~N +B.N5~N', []],
  ['a loop that the reference has too', LOOP, '', []],

  ['a missing wire', STARTER, '-K.14/NO~K.A1', ['少接 K.14/NO K.A1 之间未连接']],
  [
    'a missing wire at a contact turned round',
    STARTER,
    '-L~S1.11/NC -S1.12/NC~S2.23/NO -S1.12/NC~K.13/NO +L~S1.12/NC +S2.23/NO~K.13/NO',
    ['少接 S1.11/NC S2.23/NO 之间未连接'],
  ],
  ['a wire too many', STARTER, '+K.13/NO~S2.23/NO', ['多接 K.13/NO S2.23/NO 之间多连了线']],
  ['a wire between two nets', STARTER, '+S1.11/NC~S2.23/NO', ['错接 S1.11/NC S2.23/NO 之间接错']],
  [
    'a stop button that the holding contact bypasses',
    STARTER,
    '-S1.12/NC~K.13/NO +L~K.13/NO',
    ['错接 L K.13/NO 之间接错', '少接 S1.12/NC K.13/NO 之间未连接'],
  ],
  [
    'live on a way of a two-way switch',
    STAIRS,
    '-L~S1.进线端子L -S1.出线端子L1~S2.L1 +L~S1.出线端子L1 +S1.进线端子L~S2.L1',
    [
      '错接 L S1.出线端子L1 之间接错',
      '错接 S1.进线端子L S2.L1 之间接错',
      '少接 L S1.进线端子L 之间未连接',
      '少接 S1.出线端子L1 S2.L1 之间未连接',
    ],
  ],
  [
    'a button behind the lamp, in neutral',
    BUTTONS,
    '-L~S1.23/NO -S1.24/NO~H.L -H.N~N +L~H.L +H.N~S1.23/NO +S1.24/NO~N',
    [
      '错接 L H.L 之间接错',
      '错接 H.N S1.23/NO 之间接错',
      '错接 S1.24/NO N 之间接错',
      '少接 L S1.23/NO 之间未连接',
      '少接 S1.24/NO H.L 之间未连接',
      '少接 H.N N 之间未连接',
    ],
  ],
  [
    'exchanged phases',
    STARTER,
    '-K.2/T1~M.U -K.4/T2~M.V +K.4/T2~M.U +K.2/T1~M.V',
    [
      '错接 K.4/T2 M.U 之间接错',
      '错接 K.2/T1 M.V 之间接错',
      '少接 K.2/T1 M.U 之间未连接',
      '少接 K.4/T2 M.V 之间未连接',
    ],
  ],
  [
    'a main pole fed from below',
    STARTER,
    '-L1~K.1/L1 -K.2/T1~M.U +L1~K.2/T1 +K.1/L1~M.U',
    ['错接 L1 K.2/T1 之间接错', '错接 K.1/L1 M.U 之间接错', '少接 L1 K.1/L1 之间未连接', '少接 K.2/T1 M.U 之间未连接'],
  ],
  [
    'an NO contact for an NC one',
    STARTER,
    '-L~S1.11/NC -S1.12/NC~S2.23/NO -S1.12/NC~K.13/NO +L~S1.23/NO +S1.24/NO~S2.23/NO +S2.23/NO~K.13/NO',
    [
      '错接 L S1.23/NO 之间接错',
      '错接 S1.24/NO S2.23/NO 之间接错',
      '少接 L S1.11/NC 之间未连接',
      '少接 S1.12/NC S2.23/NO 之间未连接',
    ],
  ],
  [
    'exchanged ends of a coil',
    STARTER,
    '-S2.24/NO~K.A1 -K.14/NO~K.A1 -K.右上A2~N +S2.24/NO~K.右上A2 +K.14/NO~S2.24/NO +K.A1~N',
    [],
  ],
  [
    'into one contact and out of the other',
    STARTER_2,
    '-K.54/NO~K.A1 +K.84/NO~K.A1',
    ['错接 K.84/NO K.A1 之间接错', '少接 K.54/NO K.A1 之间未连接'],
  ],
  [
    'a main pole for a contact',
    STARTER_2,
    '-L1~K.1/L1 -S1.12/NC~K.53/NO -K.54/NO~K.A1 +S1.12/NC~K.1/L1 +K.2/T1~K.A1',
    [
      '错接 S1.12/NC K.1/L1 之间接错',
      '错接 K.2/T1 K.A1 之间接错',
      '少接 L1 K.1/L1 之间未连接',
      '少接 S1.12/NC K.53/NO 之间未连接',
      '少接 K.54/NO K.A1 之间未连接',
    ],
  ],
  [
    'NC of another changeover',
    RELAY,
    '-K.1/NC~H2.X1 +K.4/NC~H2.X1',
    ['错接 K.4/NC H2.X1 之间接错', '少接 K.1/NC H2.X1 之间未连接'],
  ],
  [
    'exchanged ends of a coil for DC',
    RELAY,
    '-K.14/A1+~L1 -K.13/A2-~L2 +K.13/A2-~L1 +K.14/A1+~L2',
    [
      '错接 K.13/A2- L1 之间接错',
      '错接 K.14/A1+ L2 之间接错',
      '少接 K.14/A1+ L1 之间未连接',
      '少接 K.13/A2- L2 之间未连接',
    ],
  ],
  [
    'exchanged ends of a screw lamp',
    RELAY,
    '-K.5/NO~H1.L -H1.N~N +K.5/NO~H1.N +H1.L~N',
    ['错接 K.5/NO H1.N 之间接错', '错接 H1.L N 之间接错', '少接 K.5/NO H1.L 之间未连接', '少接 H1.N N 之间未连接'],
  ],
  [
    'exchanged poles of a power supply',
    SUPPLY,
    '-G.+V1~H.L -G.-V1~H.N +G.+V1~H.N +G.-V1~H.L',
    ['错接 G.+V1 H.N 之间接错', '错接 G.-V1 H.L 之间接错', '少接 G.+V1 H.L 之间未连接', '少接 G.-V1 H.N 之间未连接'],
  ],
  [
    'exchanged buttons of one type',
    BUTTONS,
    '-L~S1.23/NO -S1.24/NO~H.L +L~S2.23/NO +S2.24/NO~H.L',
    [
      '错接 L S2.23/NO 之间接错',
      '错接 S2.24/NO H.L 之间接错',
      '少接 L S1.23/NO 之间未连接',
      '少接 S1.24/NO H.L 之间未连接',
    ],
  ],
  [
    'a starter that reverses by other phases',
    REVERSER,
    '-K1.2/T1~K2.6/T3 -K1.4/T2~K2.4/T2 -K1.6/T3~K2.2/T1 +K1.2/T1~K2.4/T2 +K1.4/T2~K2.2/T1 +K1.6/T3~K2.6/T3',
    [],
  ],
  [
    'a starter that does not reverse',
    REVERSER,
    '-K1.2/T1~K2.6/T3 -K1.6/T3~K2.2/T1 +K1.2/T1~K2.2/T1 +K1.6/T3~K2.6/T3',
    [
      '错接 K1.2/T1 K2.2/T1 之间接错',
      '错接 K1.6/T3 K2.6/T3 之间接错',
      '少接 K1.2/T1 K2.6/T3 之间未连接',
      '少接 K1.6/T3 K2.2/T1 之间未连接',
    ],
  ],
  ['a control circuit with its own breaker on another phase', OWN_BREAKER, OTHER_PHASE, []],
  [
    'the same before the main breaker',
    OWN_BREAKER,
    '-Q.第一个出线端子~Q2.进线端子 +Q.第二个进线端子~Q2.进线端子',
    ['错接 Q.第二个进线端子 Q2.进线端子 之间接错', '少接 Q.第一个出线端子 Q2.进线端子 之间未连接'],
  ],
  [
    'the same past that breaker',
    OWN_BREAKER,
    '-Q2.出线端子~K.A1 +Q.第二个出线端子~K.A1',
    ['错接 Q.第二个出线端子 K.A1 之间接错', '少接 Q2.出线端子 K.A1 之间未连接'],
  ],
  ['exchanged phases before a drive', DRIVE, '-L1~V.R -L2~V.S +L1~V.S +L2~V.R', []],
  [
    'exchanged phases behind a drive',
    DRIVE,
    '-V.U~M.U -V.V~M.V +V.U~M.V +V.V~M.U',
    ['错接 V.U M.V 之间接错', '错接 V.V M.U 之间接错', '少接 V.U M.U 之间未连接', '少接 V.V M.V 之间未连接'],
  ],
  ['wires without a reference', NOTHING, '+L~K.A1 +K.右上A2~K.右下A2', ['错接 L K.A1 之间接错']],
])('%s', ([, exercise, changes, findings]) => {
  // The comparison is exact in text and order, so a change in how findings are sorted breaks these
  // rows too.
  expect(report(exercise, redraw(exercise.wires, changes))).toEqual(findings)
})

// The form is another right way to wire the exercise, the mistake a change on top of it. A wire
// put on a wrong pin gives two findings, one wrong and one missing, but nothing about the unusual
// form itself.
test.for<[what: string, exercise: Exercise, form: string, mistake: string, findings: string[]]>([
  [
    'with the stop button last',
    STARTER,
    STOP_LAST,
    '-K.右上A2~N +K.右上A2~L1',
    ['错接 K.右上A2 L1 之间接错', '少接 K.右上A2 N 之间未连接'],
  ],
  ['with the stop button last', STARTER, STOP_LAST, '-S2.23/NO~K.13/NO', ['少接 L K.13/NO 之间未连接']],
  [
    'with the overload contact in neutral',
    PROTECTED,
    '-L~F.95/NC -F.96/NC~S1.11/NC -K.右上A2~N +L~S1.11/NC +K.右上A2~F.95/NC +F.96/NC~N',
    '-S2.24/NO~K.A1 +S2.24/NO~N',
    ['错接 S2.24/NO N 之间接错', '少接 S2.24/NO K.A1 之间未连接'],
  ],
  [
    'with the overload contact behind the stop button',
    PROTECTED,
    '-L~F.95/NC -F.96/NC~S1.11/NC -S1.12/NC~S2.23/NO -S1.12/NC~K.13/NO ' +
      '+L~S1.11/NC +S1.12/NC~F.95/NC +F.96/NC~S2.23/NO +F.96/NC~K.13/NO',
    '-K.右上A2~N',
    ['少接 K.右上A2 N 之间未连接'],
  ],
  [
    'with the overload relay before the contactor',
    PROTECTED,
    '-L1~K.1/L1 -L2~K.3/L2 -L3~K.5/L3 -K.2/T1~F.1/L1 -K.4/T2~F.3/L2 -K.6/T3~F.5/L3 -F.2/T1~M.U -F.4/T2~M.V -F.6/T3~M.W ' +
      '+L1~F.1/L1 +L2~F.3/L2 +L3~F.5/L3 +F.2/T1~K.1/L1 +F.4/T2~K.3/L2 +F.6/T3~K.5/L3 +K.2/T1~M.U +K.4/T2~M.V +K.6/T3~M.W',
    '-S1.12/NC~S2.23/NO',
    ['少接 S1.12/NC S2.23/NO 之间未连接'],
  ],
  [
    'with the supply in turn',
    BEHIND_BREAKER,
    ENTRY.map((end, at) => `-L${at + 1}~${end} +L${((at + 1) % 3) + 1}~${end}`).join(' '),
    `-${EXIT[1]}~K1.3/L2`,
    [`少接 ${EXIT[1]} K1.3/L2 之间未连接`],
  ],
  [
    'with the control circuit on another phase',
    OWN_BREAKER,
    OTHER_PHASE,
    '-K.右上A2~N',
    ['少接 K.右上A2 N 之间未连接'],
  ],
  ['with two-way switches fed from the other end', STAIRS, FED_FROM_THE_OTHER_END, '-H.N~N', ['少接 H.N N 之间未连接']],
])('%s one mistake is told as one', ([, exercise, form, mistake, findings]) => {
  // The mistake is applied to this text and not to the reference, so it can take away a wire that
  // the form has added, such as S2.23/NO~K.13/NO.
  const right = redraw(exercise.wires, form)
  // Both reports are compared at once: the form alone must be accepted, so that what the second
  // one tells comes from the mistake. A finding may name another pin of the same net, as L for
  // S2.23/NO.
  expect([report(exercise, right), report(exercise, redraw(right, mistake))]).toEqual([[], findings])
})

// Guards the exchange of equal places on a strip where the choice at one strip bears on the next,
// because the leads run through both.
test('leads may take any places on strips, also over two strips in a row', () => {
  // The digit at place n tells where lead n goes. On X1 the first lead moves to place 4, on X2 to
  // place 6, so L1 runs over X1.4 and X2.6 to M.U1. Upper and lower terminals are renamed alike,
  // which keeps a lead on one place through the strip. Each string has to hold the digits 1 to 6
  // once, or two leads would meet.
  const reordered = [
    ['X1', '462135'],
    ['X2', '654321'],
  ].reduce(
    (wires, [strip, places]) =>
      wires.replace(new RegExp(`${strip}.第(\\d)`, 'g'), (_, place) => `${strip}.第${places![place - 1]}`),
    STRIPS.wires,
  )
  // If the pattern no longer matched the pin names, nothing would be moved and the next check
  // would pass without testing anything.
  expect(reordered).not.toBe(STRIPS.wires)
  expect(report(STRIPS, reordered)).toEqual([])
  // The first lead sits at place 6 of X2 by now, so this is its last wire. The finding must name
  // the place that was really used.
  expect(report(STRIPS, redraw(reordered, '-X2.第6组下端子~M.U1'))).toEqual(['少接 X2.第6组下端子 M.U1 之间未连接'])
})

// Two ways round for each of twenty contacts make 2^20 combinations, just over a million. The row
// shows that the right one is still found when the contacts hang together in one chain.
test('twenty contacts in a row may each be turned round, also while wires are missing', () => {
  const names = Array.from({ length: 20 }, (_, at) => `S${at + 1}`)
  // Wires the contacts in series from L to N; those named are passed from 12 to 11 instead of from
  // 11 to 12.
  const row = (turned: readonly string[]) => {
    const ends = names.flatMap((name) => {
      const contact = [`${name}.11/NC`, `${name}.12/NC`]
      return turned.includes(name) ? contact.reverse() : contact
    })
    // The list has 42 ends: L, two for each contact, and N. Every end at an odd place is joined to
    // the one before it, which gives 21 wires, from L~S1.11/NC to S20.12/NC~N. Ends at even places
    // add nothing, so no wire bridges a contact.
    return ['L', ...ends, 'N'].flatMap((end, at, all) => (at % 2 ? [`${all[at - 1]}~${end}`] : []))
  }
  // With no contact turned, the row is the reference.
  const exercise: Exercise = {
    devices: Object.fromEntries(names.map((name) => [name, 'StopSwitchSprite'])),
    wires: row([]).join(' '),
  }
  const drawn = row(['S1', 'S2', 'S5', 'S9', 'S14', 'S20'])
  expect(report(exercise, drawn.join(' '))).toEqual([])
  // Wire 14, counted from zero, runs from S14 to S15, and wire 9 from S9 to S10. S9 and S14 are
  // both turned, so their direction must be told from the one end that is still wired. The higher
  // place goes first, as removing the lower one would shift the other.
  drawn.splice(14, 1)
  drawn.splice(9, 1)
  // Of 21 wires two are gone. A contact taken the wrong way round would show here as wrong wires
  // or as fewer correct ones.
  expect(check(exercise, drawn.join(' '))).toMatchObject({ correct: 19, wrong: 0, missing: 2, extra: 0 })
})

test('says how much is right, and how a device and its terminal are called', () => {
  // Splits the details from the rest of the result, so that the counts can be compared as a whole.
  const { details, ...counts } = check(STARTER, redraw(STARTER.wires, '-L1~K.1/L1'))
  // The starter has twelve wires, and one of them was taken away.
  expect(counts).toEqual({ correct: 11, wrong: 0, missing: 1, extra: 0 })
  // L1 is a supply and has no owner, so no device or pin is given for the start. The label at the
  // other end is the pin's id without the device's name.
  expect(details).toEqual([
    {
      type: 'missing',
      typeStr: '少接',
      actionStr: '之间未连接',
      startPinId: 'L1',
      endPinId: 'K.1/L1',
      endComp: { name: 'K', thumb: '' },
      endPin: { label: '1/L1' },
    },
  ])
})

// Counts go by joints within the reference's nets. S2.24/NO, K.14/NO and K.A1 form a net of two
// joints; with one wire gone the other still counts, which leaves 11 of 12. In the last row the
// replacement puts "-" before each wire and so takes them all away; the terminals that the bar
// joins by itself must not count as correct.
test.for<[what: string, exercise: Exercise, changes: string, counts: Partial<VerifyResult>]>([
  ['one wire on a wrong terminal', STARTER, '-K.右上A2~N +K.右上A2~L', { correct: 11, wrong: 1, missing: 1 }],
  ['a net in two halves', STARTER, '-S2.24/NO~K.A1', { correct: 11, wrong: 0, missing: 1 }],
  ['nothing yet, at a bar that joins its terminals', LAMPS, LAMPS.wires.replace(/^| /g, ' -').trim(), { correct: 0 }],
])('every joint that is right counts, also beside a fault: %s', ([, exercise, changes, counts]) => {
  // Matches just the counts named in the row, so a row may leave out those it doesn't care about.
  expect(check(exercise, redraw(exercise.wires, changes))).toMatchObject(counts)
})

// Wirings that look alike but work differently. In the first, the reference feeds the lamp through
// a closed contact while the relay is at rest; taken from the coil's A1 it would light when the
// relay is pulled in, the very opposite. In the last, both ends of the heater land on the same
// pole, so it gets no voltage.
test.for<[what: string, devices: Exercise['devices'], wires: string, changes: string]>([
  [
    'a lamp for standstill on the coil',
    { K: 'IntermediateRelayAc8Sprite', S: 'SpstSwitchSprite', H: 'GreenLightSprite' },
    'L~S.进线端子L S.出线端子L1~K.14/A1 K.13/A2~N L~K.9/COM K.1/NC~H.X1 H.X2~N',
    '-L~K.9/COM -K.1/NC~H.X1 +K.14/A1~H.X1',
  ],
  [
    'a contactor that waits for no emergency stop',
    { K: 'SafetyRelay1Sprite', S: 'SpstSwitchSprite', KM: 'AcNoContactorSprite' },
    'L~S.进线端子L S.出线端子L1~K.A1 K.A2~N L~K.13 K.14~KM.A1 KM.右上A2~N',
    '-L~K.13 -K.14~KM.A1 +K.A1~KM.A1',
  ],
  [
    'an energy meter with live and neutral exchanged, though it counts',
    { PJ: 'SpemSprite', H: 'LampSprite' },
    'L~PJ.1 N~PJ.3 PJ.2~H.L PJ.4~H.N',
    '-L~PJ.1 -N~PJ.3 +L~PJ.3 +N~PJ.1',
  ],
  [
    'a heater on one pole of a contactor that has a free one',
    { K: 'AcNoContactorSprite', R: 'HeatingTubeSprite' },
    'L~K.A1 K.右上A2~N L~K.1/L1 N~K.3/L2 K.2/T1~R.1 K.4/T2~R.2',
    '-K.2/T1~R.1 +K.4/T2~R.1',
  ],
])('%s is wrong', ([, devices, wires, changes]) => {
  // What matters here is that the wiring isn't accepted; the wording of the findings is left open.
  expect(report({ devices, wires }, redraw(wires, changes))).not.toEqual([])
})

test('advises a terminal where many wires meet on a device that is none', () => {
  // Four wires meet at K.A1 and four at B.N1. The bar is made for that, so advice is due for the
  // contactor alone.
  const wires = 'K.A1~H1.L K.A1~H2.L K.A1~H3.L K.A1~B.N1 B.N1~H1.N B.N1~H2.N B.N1~H3.N'
  const crowded: Exercise = {
    devices: { K: 'AcNoContactorSprite', B: 'NBarSprite', H1: 'LampSprite', H2: 'LampSprite', H3: 'LampSprite' },
    wires,
  }
  // The drawn wires are the reference's own, so the advice is given even where nothing is wrong.
  expect(report(crowded, wires)).toEqual(['提示 K.A1 上接了 4 根线，建议改用端子排或接线柱汇接'])
  // Advice is a detail without a count: all seven wires stay correct.
  expect(check(crowded, wires)).toMatchObject({ correct: 7, wrong: 0, missing: 0, extra: 0 })
})

test('a text that is no scene has no result', () => {
  // Keeps the expected warning out of the test output and records it for the check below.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // A lone brace is broken JSON. The checker has to catch the error and answer null instead of
  // throwing.
  expect(WiringChecker('{', { sprites: [] }, [], {})).toBeNull()
  expect(warn).toHaveBeenCalledWith('Failed to parse configuration for verification:', expect.any(Error))
  warn.mockRestore()
})
