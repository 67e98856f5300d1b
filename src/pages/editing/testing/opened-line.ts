import { type Questions, ViewLine } from '#pages/editing/line/view-line.ts'
import type { Command, Message } from '#view/bridge/messages.ts'
import type { ViewLink, ViewPort } from '#view/bridge/view-link.ts'

type Answers<Commands, Events> = {
  [Name in keyof Commands]?: (payload: Commands[Name], view: { emit: ViewPort<Events>['emit'] }) => void
}

/**
 * Opens a line to a view that answers as the test says, and that has told these events already. Everything sent is noted.
 */
export async function opened<Commands, Events, Line extends { link: ViewLink<Commands, Events> }>(
  line: Line,
  answers: Answers<Commands, Events>,
  told: Message<Events>[],
) {
  const sent: Command<Commands>[] = []
  let emit!: ViewPort<Events>['emit']
  const mount = (port: ViewPort<Events>) => {
    emit = port.emit
    return {
      onCommand(command: Command<Commands>) {
        sent.push(command)
        const answer = answers[command.type] as ((payload: unknown, view: unknown) => void) | undefined
        answer?.(command.payload, port)
      },
      unmount() {},
    }
  }
  line.link.open({ mount }, {} as HTMLElement)
  for (const { type, payload } of told) (emit as (type: unknown, payload: unknown) => void)(type, payload)
  await Promise.resolve()
  return { line, sent, emit }
}

interface SceneCommands {
  'scene.load': { requestId: string }
  'scene.snapshot.request': { requestId: string; reason?: string }
}
interface SceneEvents {
  'runtime.ready': undefined
  'scene.loaded': { requestId?: string }
  'scene.dirty': { dirty: boolean; reason: string }
  'scene.snapshot.result': { requestId: string; sceneJson: string; reason?: string }
}

const QUESTIONS = {
  'scene.load': { answer: 'scene.loaded', prefix: 'load', timeout: 5000, late: '加载作品失败' },
  'scene.snapshot.request': { answer: 'scene.snapshot.result', prefix: 'snapshot', timeout: 5000, late: '超时' },
} as const satisfies Questions<SceneCommands, SceneEvents>

/** A line to a view that holds a scene and does nothing else. */
export const sceneLine = (answers: Answers<SceneCommands, SceneEvents>) =>
  opened(new ViewLine<SceneCommands, SceneEvents, typeof QUESTIONS>(QUESTIONS, 'scene.load'), answers, [
    { type: 'runtime.ready', payload: undefined },
    { type: 'scene.loaded', payload: {} },
  ])
