import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { DeviceType, PowerKind, SymbolRole } from '#catalogue/symbols/record.ts'
import type { DeviceState } from './device-state.ts'

/** A schematic as it is stored, in drafts and published works. The order of the fields is the order on disk. */
export interface SceneJson {
  name: string
  version: number
  devices: DeviceRecord[]
  symbols: SymbolJson[]
  lines: LineRecord[]
}

export const SCENE_NAME = 'schem-frame'
export const SCENE_VERSION = 1

export interface DeviceRecord {
  deviceId: string
  deviceType: DeviceType
  /** Normalised: what binds symbols to it. */
  tagName: string
  bindingKey: string
  displayTag: string
  state: DeviceState
  /** Ids of its symbols in the order in which they were bound. */
  members: string[]
}

export interface SymbolJson extends SwitchFields, ShapeFields {
  id: string
  symbolType: SymbolType
  symbolRole?: SymbolRole
  deviceType?: DeviceType
  deviceId?: string
  tagName?: string
  bindingKey?: string
  /** The tag as the user wrote it. */
  displayTag?: string
  /** Counts the members of a device, from 1. */
  groupIndex?: number
  /** Upper left corner of the box before it is turned. */
  x: number
  y: number
  /** Degrees, about the middle of the box. */
  rotation?: number
  pinIds: string[]
  /** What a source feeds. */
  originPower?: PowerKind

  /** Timer coils: 1 to 30. */
  delaySeconds?: number
  interactionMode?: 'momentary' | 'toggle'
}

/** The position of a switch that has no device. */
export interface SwitchFields {
  switchState?: string | boolean
  /** Three-position knobs: 0 left, 2 right, 1 and 3 the middle on the way there and back. */
  switchStep?: number
  switchPosition?: number
  switchConfig?: SwitchConfig
  nextNeutralSide?: 'left' | 'right'
  /** "middle" in scenes that a run solves while the switch is on its way; never in saved ones. */
  switchTransitionState?: 'middle'
}

/** What a configurable change-over switch closes in each position. Row r joins the pins 2r and 2r + 1. */
export interface SwitchConfig {
  /** 2 to 8. */
  positionCount: number
  /** 1 to 4, each of two rows. */
  sectionCount: number
  /** By row, then by position. */
  contacts: boolean[][]
}

/** Boxes, free lines, pictures and texts. */
export interface ShapeFields {
  width?: number
  height?: number
  lineLength?: number
  imgUrl?: string
  cloudImgUrl?: string
  uploaded?: boolean
  docText?: string
  docFontSize?: number
  docFill?: string
  manualSize?: boolean
  /** Where some scenes keep these fields instead; it wins. */
  data?: Record<string, unknown>
}

export interface Point {
  x: number
  y: number
}

export interface LineRecord {
  id: string
  startPinId: string
  endPinId: string
  /** Horizontal or vertical first. */
  routeMode?: 'h' | 'v'
  autoRoute?: boolean
  /** The bends that a hand made: the line runs through them. */
  waypoints?: Point[]
  /** The bends that the router found, good as long as both ends stay at `displayStart` and `displayEnd`. */
  displayWaypoints?: Point[]
  displayStart?: Point
  displayEnd?: Point
}
