import { PaletteIndex } from '#catalogue/devices/palette.ts'
import { pictureAddress } from '#catalogue/devices/pictures.ts'
import { type Input, isRecord } from '#records/parse.ts'
import type { PinOwner, SceneNode } from '#view/wiring/commands.ts'
import { dataOf, nodesOf, typeOf } from './scene-text.ts'

export interface Exercise {
  /** The panel without the wires that the trainee is to draw. */
  sceneJson: string
  /** The solution: which pins each of its wires joins. */
  originalLines: { start: string; end: string }[]
  pinToComponentMap: Record<string, PinOwner>
  /** The solution's wires as stored, to draw them one after the other. */
  sourceLines: SceneNode[]
  /** Those that are there from the beginning. */
  givenLines: SceneNode[]
}

const SUPPLIES: ReadonlyMap<unknown, [name: string, picture: string]> = new Map([
  [1, ['L', 'pin-l']],
  [0, ['N', 'pin-n']],
  [100, ['PE', 'pin-e']],
  [1000, ['L1', 'pin-l1']],
  [2000, ['L2', 'pin-l2']],
  [3000, ['L3', 'pin-l3']],
])

/** Takes the solved panel apart into the task and its solution. A text that can't be read stays as it is. */
export function prepareExercise(conf: string): Exercise {
  const exercise: Exercise = {
    sceneJson: conf,
    originalLines: [],
    pinToComponentMap: {},
    sourceLines: [],
    givenLines: [],
  }
  try {
    const children = nodesOf(conf)
    const [lines, others] = [children.filter(isLine), children.filter((child) => !isLine(child))]
    exercise.sourceLines = lines as SceneNode[]
    exercise.originalLines = lines.flatMap((line) => {
      const { start, end } = dataOf(line)
      return typeof start === 'string' && typeof end === 'string' && start && end ? [{ start, end }] : []
    })
    exercise.pinToComponentMap = Object.fromEntries(
      others.flatMap((node) => {
        const owner = ownerOf(node)
        return owner ? pinsIn(node).map((id) => [id, owner]) : []
      }),
    )
    exercise.givenLines = exercise.sourceLines.filter((line) => dataOf(line).skipPlayback === true)
    const task = children.filter((child) => !isLine(child) || dataOf(child).skipPlayback === true)
    exercise.sceneJson = JSON.stringify({ ...JSON.parse(conf), children: task })
  } catch (error) {
    console.error('The exercise could not be read', error)
  }
  return exercise
}

const isLine = (node: Input) => typeOf(node) === 'Line'

function ownerOf(node: Input): PinOwner | null {
  const { isOrigin, pinType, alias } = dataOf(node)
  const type = typeOf(node)
  if (type === 'Pin') {
    if (isOrigin !== true) return null
    const [name, picture] = SUPPLIES.get(pinType) ?? ['独立端子', '']
    return { name, thumb: picture && `/pages/editor/static/sprites/${picture}.png` }
  }
  const entry = PaletteIndex.get(type)
  if (!entry) return null
  const ownName = typeof alias === 'string' ? alias.trim() : ''
  return { name: ownName ? `${entry.title}(${ownName})` : entry.title, thumb: pictureAddress(entry.thumb) }
}

function pinsIn(node: Input): string[] {
  const own = typeOf(node) === 'Pin' && typeof node.id === 'string' ? [node.id] : []
  const children = Array.isArray(node.children) ? node.children.filter(isRecord) : []
  return [...own, ...children.flatMap(pinsIn)]
}
