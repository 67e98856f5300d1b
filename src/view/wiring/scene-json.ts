import type { Cell } from '#view/wiring/routing/route.ts'
import type { Point } from '#view/wiring/wires/pin.ts'

/** The stored form of a panel. Fields that this app doesn't know are kept and written back. */
export interface SceneJson {
  name: 'frame'
  children: SceneNode[]
}

interface NodeData {
  meta?: { type?: string }
  [field: string]: unknown
}

export interface SceneNode {
  id?: string
  data?: NodeData
  [field: string]: unknown
}

interface PinNode extends SceneNode {
  id: string
}

export interface SourceNode extends PinNode {
  /** Corner of the area that catches the finger, 7 px outside the disc. */
  x: number
  y: number
  data: NodeData & { isOrigin: true; pinType: number }
}

export interface DeviceNode extends SceneNode {
  id: string
  x: number
  y: number
  rotation?: number
  width?: number
  height?: number
  /** Its pins in the order in which the device makes them. */
  children?: PinNode[]
}

export interface WireNode extends SceneNode {
  id: string
  data: NodeData & {
    start: string
    end: string
    gridPoints?: Cell[]
    startPoint?: Point
    endPoint?: Point
    points?: number[]
    /** The corners of a wire that was drawn by hand. */
    manualPoints?: Point[]
  }
}

export const nodeType = (node: SceneNode): string => {
  const type = node.data?.meta?.type ?? node.data?.type
  return typeof type === 'string' ? type : ''
}
