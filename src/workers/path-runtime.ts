import { ObstacleField } from './obstacle-field.ts'
import { findCells } from './path-search.ts'
import type { WorkerAnswer, WorkerRequest } from './protocol.ts'

/** The path-finding worker without the worker: it runs wherever somebody hands it messages. */
export function createPathWorkerRuntime(post: (answer: WorkerAnswer) => void) {
  const field = new ObstacleField()
  return {
    handleMessage(message: WorkerRequest) {
      switch (message?.type) {
        case 'addItemAsObstacle':
          field.add(message.data)
          return post({ type: 'addItemAsObstacleResult', data: { id: message.data.id, done: true } })
        case 'addItemsAsObstacle':
          for (const item of message.data.items) field.add(item)
          return post({ type: 'addItemAsObstacleResult', data: { id: message.data.id, done: true } })
        case 'removeItemObstacle':
          field.remove(message.data)
          return post({ type: 'removeItemObstacleResult', data: { id: message.data.id, done: true } })
        case 'clearObstacle':
          return field.clear()
        case 'findPath': {
          const { requestId, lineId, isOh } = message.data
          const path = findCells(field, message.data)
          const answer = isOh ? path.flatMap(({ x, y }) => [x, y]) : path
          return post({ type: 'pathResult', data: { requestId, lineId, path: answer } })
        }
      }
    },
  }
}
