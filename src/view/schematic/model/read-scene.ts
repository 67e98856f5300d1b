import { isSymbolType, SYMBOLS } from '#catalogue/symbols/index.ts'
import { isRecord } from '#records/parse.ts'
import { MAX_RECORDS } from '#records/work.ts'
import { shortId } from '#view/frame/ids.ts'
import { createDefaultDeviceState } from './device-state.ts'
import { isPowerKind } from './powers.ts'
import {
  type DeviceRecord,
  type LineRecord,
  type Point,
  SCENE_NAME,
  SCENE_VERSION,
  type SceneJson,
  type SymbolJson,
} from './scene-json.ts'
import { GRID, symbolPins, turned } from './symbol-shape.ts'
import { bindingKeyOf, isDeviceType, normalizeTag, toUpperTag } from './tags.ts'

/** Scenes are other people's files: each limit is far above what a hand can draw and far below what stops a phone. */
const MAX_LENGTH = 64 * 1024 * 1024
const MAX_CORNERS = 1000
const MAX_PLACE = 4000 * GRID
const MAX_FONT_SIZE = 1000
const MAX_TEXT = 20_000

/** Says in the user's language why a text can't be opened. */
class SceneError extends Error {}

export interface ReadOptions {
  /** Every device starts at rest, whatever the scene says. */
  resetDeviceState?: boolean
}

/** Every text goes through here before the sheet changes. Throws a `SceneError` for what can't be opened. */
export function readSchemaScene(text: string, { resetDeviceState = false }: ReadOptions = {}): SceneJson {
  if (text.length > MAX_LENGTH) throw new SceneError('作品内容过大，无法打开')
  let scene: unknown
  try {
    scene = JSON.parse(text)
  } catch {
    throw new SceneError('JSON 解析失败')
  }
  if (!isRecord(scene) || (scene.name && scene.name !== SCENE_NAME)) throw new SceneError('不是有效的原理图数据')
  const { devices, symbols, lines } = scene
  if (!Array.isArray(devices) || !Array.isArray(symbols) || !Array.isArray(lines))
    throw new SceneError('导入数据结构不完整')
  if ([devices, symbols, lines].some(({ length }) => length > MAX_RECORDS))
    throw new SceneError('作品元件过多，无法打开')
  const normalized = normalizeSchemaScene(scene, resetDeviceState)
  const problem = sceneProblem(normalized)
  if (problem) throw new SceneError(problem)
  return completePins(normalized as unknown as SceneJson)
}

type Fields = Record<string, unknown>

/** A scene whose records may still lack anything. */
interface LooseScene extends Fields {
  devices: Fields[]
  symbols: Fields[]
  lines: Fields[]
}

const text = (value: unknown) => (typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '')
const isId = (value: unknown): value is string => typeof value === 'string' && value !== ''
const records = (list: unknown): Fields[] => (Array.isArray(list) ? list.filter(isRecord) : [])

/** A repaired copy: devices with one key become one, bindings and lines that lead nowhere go. */
function normalizeSchemaScene(scene: Fields, resetDeviceState = false): LooseScene {
  const devices: Fields[] = []
  const byId = new Map<unknown, Fields>()
  const byKey = new Map<string, Fields>()
  /** By device, the tag that all of its symbols show. */
  const shown = new Map<unknown, string>()
  for (const symbol of records(scene.symbols)) {
    const tag = shownTag(symbol)
    shown.set(symbol.deviceId, (shown.get(symbol.deviceId) ?? tag) === tag ? tag : '')
  }
  for (const stored of records(scene.devices)) {
    if (!stored.deviceId || !stored.deviceType) continue
    const tagName = withDelta(normalizeTag(text(stored.tagName) || text(stored.displayTag)), shown.get(stored.deviceId))
    const bindingKey = bindingKeyOf(text(stored.deviceType), tagName)
    const twin = byKey.get(bindingKey)
    if (twin) {
      // The first device of an id keeps it: a later one with the same id is refused when the scene is checked.
      if (!byId.has(stored.deviceId)) byId.set(stored.deviceId, twin)
      continue
    }
    const device: Fields = { ...stored, tagName, bindingKey, displayTag: tagName, members: [] }
    if (resetDeviceState || !isRecord(stored.state)) device.state = createDefaultDeviceState()
    // A phase belongs to a run. Stored ones come from circuits that never settled, and would hold contacts open for good.
    else device.state = withoutPhase(stored.state)
    devices.push(device)
    byKey.set(bindingKey, device)
    if (!byId.has(stored.deviceId)) byId.set(stored.deviceId, device)
  }

  const symbols = (Array.isArray(scene.symbols) ? scene.symbols : []).map((stored: unknown) => {
    if (!isRecord(stored)) return stored as unknown as Fields
    const symbol = readSymbol(stored)
    const device = byId.get(stored.deviceId)
    if (device) bind(symbol, device)
    else if (stored.deviceId) for (const key of BINDING) delete symbol[key]
    return symbol
  })

  const emptied = new Set<Fields>()
  for (const symbol of symbols) {
    if (!isRecord(symbol) || symbol.symbolType !== 'spdt_switch') continue
    const tagName = normalizeTag(text(symbol.tagName) || text(symbol.displayTag))
    if (!tagName) continue
    // Older scenes bind it to a push button of the same tag, which has no changeover contact.
    const bindingKey = bindingKeyOf('spdt_switch', tagName)
    const device = byKey.get(bindingKey) ?? {
      deviceId: createRepairDeviceId(),
      deviceType: 'spdt_switch',
      tagName,
      bindingKey,
      displayTag: tagName,
      state: createDefaultDeviceState(),
      members: [],
    }
    if (!byKey.has(bindingKey)) {
      devices.push(device)
      byKey.set(bindingKey, device)
    }
    const old = byId.get(symbol.deviceId)
    if (old && old !== device) {
      old.members = (old.members as unknown[]).filter((id) => id !== symbol.id)
      emptied.add(old)
    }
    bind(symbol, device)
  }

  const pinIds = new Set(symbols.flatMap((symbol) => (isRecord(symbol) ? listOf(symbol.pinIds) : [])).filter(isId))
  const seen = new Set<unknown>()
  const lines = records(scene.lines).filter((line) => {
    if (!line.id || seen.has(line.id)) return false
    seen.add(line.id)
    return pinIds.has(line.startPinId as string) && pinIds.has(line.endPinId as string)
  })

  return {
    ...scene,
    name: scene.name || SCENE_NAME,
    version: scene.version ?? SCENE_VERSION,
    devices: devices.filter((device) => !emptied.has(device) || (device.members as unknown[]).length > 0),
    symbols,
    lines: lines.map(readLine),
  }
}

const withoutPhase = ({ debugPhase: _, ...state }: Fields): Fields => state

const shownTag = ({ displayTag, tagName }: Fields) => normalizeTag(text(displayTag) || text(tagName))

/** In older scenes a KM△ is called KM, and only its symbols show what it is. */
const withDelta = (tagName: string, shown: string | undefined) => (shown === `${tagName}△` ? shown : tagName)

const BINDING = ['deviceId', 'deviceType', 'tagName', 'bindingKey']

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

function bind(symbol: Fields, device: Fields) {
  const tagName = text(symbol.displayTag) || text(symbol.tagName) || (device.tagName as string)
  for (const key of BINDING) symbol[key] = device[key]
  symbol.displayTag = toUpperTag(tagName) || device.tagName
  const members = device.members as unknown[]
  if (!members.includes(symbol.id)) members.push(symbol.id)
}

const createRepairDeviceId = () => `repair_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`

/** A copy whose texts are texts and whose place is filled in. */
function readSymbol(stored: Fields): Fields {
  const symbol: Fields = { ...stored, x: stored.x ?? 0, y: stored.y ?? 0 }
  if (Array.isArray(stored.pinIds)) symbol.pinIds = [...stored.pinIds]
  for (const key of ['tagName', 'displayTag'] as const) if (key in stored) symbol[key] = text(stored[key])
  if (symbol.tagName) symbol.tagName = withDelta(symbol.tagName as string, shownTag(symbol))
  if (typeof stored.rotation === 'number') symbol.rotation = turned(stored.rotation)
  else delete symbol.rotation
  if (stored.symbolType === 'power') symbol.originPower = stored.originPower || 'L'
  else if (stored.symbolType === 'pe_point') symbol.originPower = 'PE'
  else delete symbol.originPower
  return symbol
}

/** A course that no sheet has is forgotten: the line is routed anew. */
function readLine(stored: Fields): Fields {
  const line = { ...stored }
  for (const key of ['waypoints', 'displayWaypoints']) if (!isCourse(line[key])) delete line[key]
  for (const key of ['displayStart', 'displayEnd']) if (!isPoint(line[key])) delete line[key]
  return line
}

const isPlace = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) <= MAX_PLACE
const isPoint = (value: unknown): value is Point => isRecord(value) && isPlace(value.x) && isPlace(value.y)
const isCourse = (value: unknown): value is Point[] =>
  Array.isArray(value) && value.length <= MAX_CORNERS && value.every(isPoint)

/** Why a normalised scene can't be opened, in the user's language; empty when it can. */
function sceneProblem({ version, devices, symbols, lines }: Fields): string {
  if (version !== SCENE_VERSION) return '仅支持当前版本的原理图数据'
  if (!Array.isArray(devices) || !Array.isArray(symbols) || !Array.isArray(lines)) return '导入数据结构不完整'

  const deviceIds = new Set<unknown>()
  const keys = new Set<unknown>()
  for (const { deviceId, deviceType, bindingKey } of devices as DeviceRecord[]) {
    if (!isId(deviceId)) return '存在缺少 deviceId 的设备数据'
    if (deviceIds.has(deviceId)) return `存在重复设备 ID: ${deviceId}`
    if (bindingKey && keys.has(bindingKey)) return `存在重复设备编号: ${bindingKey}`
    if (!isDeviceType(deviceType)) return `不支持的设备类型: ${deviceType}`
    deviceIds.add(deviceId)
    keys.add(bindingKey)
  }

  const symbolIds = new Set<unknown>()
  const pinIds = new Set<unknown>()
  for (const symbol of symbols as SymbolJson[]) {
    if (!isRecord(symbol) || !isId(symbol.id)) return '存在缺少 id 的符号数据'
    const { id, symbolType, deviceId } = symbol
    if (!isSymbolType(symbolType)) return `不支持的符号类型: ${symbolType}`
    if (symbolIds.has(id)) return `存在重复符号 ID: ${id}`
    if (deviceId && !deviceIds.has(deviceId)) return `符号 ${id} 缺少关联设备`
    if (!Array.isArray(symbol.pinIds)) return `符号 ${id} 缺少端子数据`
    if (symbol.pinIds.length === 0 && SYMBOLS[symbolType].pins.length > 0) return `符号 ${id} 缺少端子数据`
    for (const pinId of symbol.pinIds) {
      if (!isId(pinId)) return `符号 ${id} 存在空端子 ID`
      if (pinIds.has(pinId)) return `存在重复端子 ID: ${pinId}`
      pinIds.add(pinId)
    }
    if (symbol.originPower && !isPowerKind(symbol.originPower)) return `不支持的电源类型: ${symbol.originPower}`
    if (!fitsSheet(symbol)) return `符号 ${id} 超出图纸范围`
    symbolIds.add(id)
  }

  const lineIds = new Set<unknown>()
  for (const { id, startPinId, endPinId } of lines as LineRecord[]) {
    if (!isId(id)) return '存在缺少 id 的连线数据'
    if (lineIds.has(id)) return `存在重复连线 ID: ${id}`
    if (!pinIds.has(startPinId) || !pinIds.has(endPinId)) return `连线 ${id} 引用了不存在的端子`
    lineIds.add(id)
  }
  return ''
}

/** Sizes may be missing, or say nothing; what they say must fit. */
function fitsSheet(symbol: SymbolJson): boolean {
  const { x, y, data } = symbol
  return (
    isPlace(x) &&
    isPlace(y) &&
    [symbol as unknown as Fields, data ?? {}].every(({ width, height, lineLength, docFontSize, docText }) => {
      return (
        [width, height, lineLength].every((size) => !(Number(size) > MAX_PLACE)) &&
        !(Number(docFontSize) > MAX_FONT_SIZE) &&
        !(typeof docText === 'string' && docText.length > MAX_TEXT)
      )
    })
  )
}

/** Every symbol gets the role and exactly the pins of its kind; lines at surplus ones go. */
function completePins(scene: SceneJson): SceneJson {
  let dropped = false
  const symbols = scene.symbols.map((stored) => {
    const symbol = { ...stored, symbolRole: SYMBOLS[stored.symbolType].role }
    const count = symbolPins(symbol).length
    const { pinIds } = symbol
    if (pinIds.length === count) return symbol
    dropped ||= pinIds.length > count
    // Main contacts once had the two pins of a single pole.
    const places = symbol.symbolType === 'main_contact' && pinIds.length === 2 ? [0, 3] : [...pinIds.keys()]
    const complete = Array.from({ length: count }, (_, i) => pinIds[places.indexOf(i)] ?? shortId())
    return { ...symbol, pinIds: complete }
  })
  if (!dropped) return { ...scene, symbols }
  const known = new Set(symbols.flatMap(({ pinIds }) => pinIds))
  return {
    ...scene,
    symbols,
    lines: scene.lines.filter(({ startPinId, endPinId }) => known.has(startPinId) && known.has(endPinId)),
  }
}
