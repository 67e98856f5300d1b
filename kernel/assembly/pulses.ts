// Pulse outputs. A train starts at count 0 and grows with the time of the scans that follow.
import { areaNamed } from './areas'
import { Device, placedAt } from './devices'
import * as json from './json-writer'
import { Action } from './program'
import { setComplete } from './specials'
import { Dialect, dialect } from './state'

const CHANNELS = 3
const MICROSECONDS: i64 = 1_000_000

@unmanaged
class Train {
  /** Once a channel was used it is reported until the PLC starts anew. */
  started: bool
  active: bool
  done: bool
  /** Pulses of a set width without end, in place of a counted train. */
  modulated: bool
  frequency: i32
  /** As set, in the unit of the channel. */
  period: i32
  width: i32
  /** Pulses to put out; 0 for no end. */
  target: i64
  count: i64
  /** Of all trains since the PLC started. */
  total: i64
  /** Grows by `pace` each µs; a pulse ends at `length` and is high up to `high`. */
  phase: i64
  pace: i64
  length: i64
  high: i64
  /** The instruction that started it, which alone ends it when its power goes. */
  owner: usize
}

const trains = memory.data(CHANNELS * offsetof<Train>())

function trainAt(channel: i32): Train {
  return changetype<Train>(trains + channel * offsetof<Train>())
}

export function resetPulses(): void {
  memory.fill(trains, 0, CHANNELS * offsetof<Train>())
}

function start(train: Train): void {
  train.started = true
  train.active = true
  train.done = false
  train.count = 0
  train.phase = 0
}

function setFrequency(train: Train, frequency: i32): void {
  train.frequency = frequency
  train.pace = frequency
}

function startTrain(train: Train, frequency: i32, pulses: i64): void {
  setFrequency(train, frequency)
  train.modulated = false
  train.period = 0
  train.width = 0
  train.target = pulses
  train.length = MICROSECONDS
  train.high = MICROSECONDS / 2
  start(train)
}

function startModulated(train: Train, period: i32, width: i32, unit: i64): void {
  train.modulated = true
  train.frequency = 0
  train.period = period
  train.width = width
  train.target = 0
  train.pace = 1
  train.length = period * unit
  train.high = width * unit
  start(train)
}

export function advancePulses(ms: u32): void {
  for (let channel = 0; channel < CHANNELS; channel++) {
    const train = trainAt(channel)
    if (!train.active) continue
    train.phase += <i64>ms * 1000 * train.pace
    let pulses = train.phase / train.length
    train.phase %= train.length
    // An output that stays on or off all the time gives no pulses.
    if (train.high <= 0 || train.high >= train.length) pulses = 0
    if (train.target > 0 && train.count + pulses >= train.target) {
      pulses = train.target - train.count
      train.active = false
      train.done = true
    }
    train.count += pulses
    train.total += pulses
    if (dialect != Dialect.Siemens) {
      const total = totalOf(channel)
      total.number = total.number + <i32>pulses
    }
  }
  if (dialect == Dialect.Siemens) for (let channel = 0; channel < CHANNELS; channel++) reportIdle(channel)
}

/** Special memory of a Siemens channel: the control byte, then cycle, width and count. */
function memoryOf(channel: i32): i32 {
  return channel == 2 ? 567 : 67 + 10 * channel
}

/** SM66.7, SM76.7 and SM566.7 are off only while a counted train runs. */
function reportIdle(channel: i32): void {
  const train = trainAt(channel)
  placedAt(areaNamed('SM'), 8 * (memoryOf(channel) - 1) + 7).on = !train.active || train.modulated
}

/** D8140, D8142 and D8144 count all pulses that Y0, Y1 and Y2 ever gave, each over two registers. */
export function totalOf(channel: i32): Device {
  const total = placedAt(areaNamed('D'), 8140 + 2 * channel)
  total.widen()
  return total
}

/** A counted train on Y0, Y1 or Y2 for as long as power lasts. It follows its frequency, but not another count. */
export function pulseOutput(action: Action, power: bool): void {
  const output = action.target
  const outputs = areaNamed('Y')
  if (!outputs || output.index >= CHANNELS || output.at != outputs.start + output.index) return
  const train = trainAt(output.index)
  const wasOn = action.wasOn
  const frequency = action.left.number
  if (action.rises(power) && frequency > 0) {
    startTrain(train, frequency, max(action.right.number, 0))
    train.owner = changetype<usize>(action)
  }
  if (train.owner == changetype<usize>(action)) {
    if (!power) train.active = false
    else if (train.active && frequency > 0) setFrequency(train, frequency)
  }
  if (!power && !wasOn) return
  output.on = train.active
  setComplete(power && train.done)
}

function special(area: string, byte: i32): i32 {
  return placedAt(areaNamed(area), byte).number
}

const ENABLED = 0x80
const COUNTED = 0x40
const IN_MILLISECONDS = 0x08

/** Starts or stops a Siemens channel as its special memory says at this moment. */
export function pulseChannel(action: Action, power: bool): void {
  const channel = action.amount
  if (!action.rises(power) || channel < 0 || channel >= CHANNELS) return
  const train = trainAt(channel)
  const base = memoryOf(channel)
  const control = special('SMB', base)
  const cycle = special('SMW', base + 1) & 0xffff
  if (!(control & ENABLED)) train.active = false
  else if (control & COUNTED) {
    const pulses = <i64>(<u32>special('SMD', base + 5))
    if (cycle && pulses) startTrain(train, cycle, pulses)
  } else if (cycle) {
    startModulated(train, cycle, special('SMW', base + 3) & 0xffff, control & IN_MILLISECONDS ? 1000 : 1)
  }
  reportIdle(channel)
}

export function writePulses(): void {
  json.key('pulses')
  json.openRecord()
  for (let channel = 0; channel < CHANNELS; channel++) {
    const train = trainAt(channel)
    if (!train.started) continue
    json.deviceKey('PLS', channel)
    json.openRecord()
    json.key('output')
    if (dialect == Dialect.Siemens) json.deviceText('Q0.', channel == 2 ? 3 : channel)
    else json.deviceText('Y', channel)
    json.key('mode')
    json.text(train.modulated ? 'PWM' : 'PTO')
    json.key('active')
    json.yesNo(train.active)
    json.key('done')
    json.yesNo(train.done)
    json.key('count')
    json.whole(train.count)
    json.key('total')
    json.whole(train.total)
    json.key('target')
    json.whole(train.target)
    json.key('frequency')
    if (train.modulated) json.real<f64>(<f64>MICROSECONDS / <f64>train.length)
    else json.whole(train.frequency)
    json.key('period')
    json.whole(train.period)
    json.key('pulseWidth')
    json.whole(train.width)
    json.key('level')
    json.yesNo(train.active && train.phase < train.high)
    json.closeRecord()
  }
  json.closeRecord()
}
