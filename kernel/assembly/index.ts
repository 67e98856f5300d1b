// The doors of the module. Whatever comes through them, no call traps: a request that makes no sense gets an error.
import { areaLettered } from './areas'
import { deviceNamed, encode, placedAt } from './devices'
import { clearForced, clearImage, forceBits, releaseBits, writeBits } from './image'
import { forget, Json, Kind, parse } from './json-reader'
import * as json from './json-writer'
import { culprit, loadProgram, problem, unload } from './loader'
import { resetPulses } from './pulses'
import { forgetVolatile } from './retained'
import { expectFirstScan, scan } from './scan'
import { writeRuntime, writeRuntimeScan, writeScan, writeState } from './snapshots'
import { areOutputsOff } from './specials'
import { cycle, Dialect, resetState } from './state'
import { writeVerdict } from './verdict'
import { clearWatched, watch } from './watch'

/** Far above any real program. A larger block is refused with address 0. */
const MAX_REQUEST = 4_194_304

export function wasm_alloc(size: i32): usize {
  return size >= 0 && size <= MAX_REQUEST ? heap.alloc(size) : 0
}

export function wasm_dealloc(address: usize, _size: i32): void {
  if (address) heap.free(address)
}

export function wasm_result_ptr(): usize {
  return json.resultAddress()
}

export function wasm_result_len(): i32 {
  return json.resultLength()
}

let failed = false

function fail(text: string, name: Json | null = null): void {
  failed = true
  json.clearResult()
  json.openRecord()
  json.key('error')
  json.openText()
  json.raw(text)
  if (name && name.kind == Kind.Text) {
    json.raw(': ')
    json.copied(name.text, name.length)
  }
  json.closeText()
  json.closeRecord()
}

const callName = changetype<Json>(memory.data(offsetof<Json>()))

export function wasm_call(name: usize, nameSize: i32, request: usize, requestSize: i32): i32 {
  json.clearResult()
  failed = false
  callName.kind = Kind.Text
  callName.text = name
  callName.length = nameSize
  const args = parse(request, requestSize)
  if (args.kind == Kind.Record) call(args)
  else fail('请求无法解析')
  // Calls without an answer leave an empty one.
  if (!json.resultLength()) json.raw('null')
  forget()
  return failed ? 1 : 0
}

function call(args: Json): void {
  if (callName.is('scan')) {
    scan(<u32>max(args.get('ms').whole(defaultMs), 0), <u32>args.get('now').number)
    writeScan()
  } else if (callName.is('scanRuntime')) {
    scan(<u32>max(args.get('ms').whole(defaultMs), 0), <u32>args.get('now').number)
    writeRuntimeScan()
  } else if (callName.is('getStateSnapshot')) writeState()
  else if (callName.is('getRuntimeSnapshot')) writeRuntime()
  else if (callName.is('setWatchRefs')) watch(args.get('refs'))
  else if (callName.is('clearForcedDevices')) clearForced()
  else if (callName.is('init')) init(args.get('dialect'))
  else if (callName.is('powerCycle')) powerCycle()
  else if (callName.is('loadProgram')) install(args.get('program'))
  else if (callName.is('validateProgram')) writeVerdict(args.get('program'), dialectNamed(args.get('dialect')))
  else touch(args)
}

/** The calls about one device. */
function touch(args: Json): void {
  const device = deviceNamed(args.get('area'), args.get('index'))
  const known =
    callName.is('getDevice') || callName.is('setDevice') || callName.is('setForcedDevice') ||
    callName.is('releaseForcedDevice')
  if (!known) fail('未知调用', callName)
  else if (!device.exists) fail('设备不存在', args.get('area'))
  else if (callName.is('getDevice') && args.get('area').is('Y') && areOutputsOff()) json.yesNo(false)
  else if (callName.is('getDevice')) device.writeValue()
  else if (callName.is('setDevice')) writeBits(device.at, device.size, encode(device, args.get('value')))
  else if (callName.is('setForcedDevice')) forceBits(device.at, device.size, encode(device, args.get('value')))
  else releaseBits(device.at, device.size)
}

function dialectNamed(name: Json): Dialect {
  if (name.is('siemens')) return Dialect.Siemens
  return name.is('inovance-h') ? Dialect.Inovance : Dialect.Fx
}

const DEFAULT_MS = 10
let defaultMs = DEFAULT_MS

/** Everything empty, as in a new device. */
function init(dialect: Json): void {
  clearImage()
  resetState(dialectNamed(dialect))
  begin()
}

/** As after a power cut, but for the program, which is loaded anew. */
function powerCycle(): void {
  forgetVolatile()
  begin()
}

function begin(): void {
  unload()
  resetPulses()
  clearWatched()
  expectFirstScan()
  defaultMs = DEFAULT_MS
}

function install(program: Json): void {
  expectFirstScan()
  defaultMs = max(program.get('scanDefaultMs').whole(DEFAULT_MS), 1)
  if (!loadProgram(program)) fail(problem, culprit)
}

// The fast step: inputs, one scan and outputs in a few bytes.

const INPUT_SIZE = 7
const OUTPUT_SIZE = 3
const OUTPUT = 0x59 // Y
const fastResult = memory.data(5 + 255 * INPUT_SIZE)
let fastLength = 0

export function wasm_fast_result_ptr(): usize {
  return fastResult
}

export function wasm_fast_result_len(): i32 {
  return fastLength
}

export function wasm_step_fast(request: usize, size: i32, ms: u32, now: u32): u32 {
  const end = request + max(size, 0)
  let at = request
  let count = at < end ? <i32>load<u8>(at++) : 0
  for (; count > 0 && at + INPUT_SIZE <= end; count--) {
    const device = placedAt(areaLettered(load<u8>(at)), load<u16>(at + 1))
    device.assign(load<i32>(at + 3))
    at += INPUT_SIZE
  }
  scan(ms, now)
  count = at < end ? <i32>load<u8>(at++) : 0
  let written = 0
  for (; written < count && at + OUTPUT_SIZE <= end; written++) {
    const place = fastResult + 5 + written * INPUT_SIZE
    const letter = load<u8>(at)
    const device = placedAt(areaLettered(letter), load<u16>(at + 1))
    const isOn = device.on && !(letter == OUTPUT && areOutputsOff())
    store<u8>(place, letter)
    store<u16>(place + 1, load<u16>(at + 1))
    store<i32>(place + 3, device.isBit ? (isOn ? 1 : 0) : device.number)
    at += OUTPUT_SIZE
  }
  store<u32>(fastResult, cycle)
  store<u8>(fastResult + 4, written)
  fastLength = 5 + written * INPUT_SIZE
  return cycle
}
