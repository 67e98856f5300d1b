/*
 * Turns request messages into work on two models of the panel and posts the answers. The field
 * serves the search for a way and the plan serves the second look at it, so additions, removals
 * and clearings have to reach both, captions apart. Each message is handled to its end before the
 * next, so a search sees whatever was added before it.
 */
import { GroundPlan } from './ground-plan.ts'
import { ObstacleField } from './obstacle-field.ts'
import { findCells } from './path-search.ts'
import type { ObstacleItem, PathQuery, WorkerAnswer, WorkerRequest } from './protocol.ts'
import { lookAgain } from './second-look.ts'

/** The path-finding worker without the worker: it runs wherever somebody hands it messages. */
export function createPathWorkerRuntime(post: (answer: WorkerAnswer) => void) {
  const field = new ObstacleField()
  const plan = new GroundPlan()
  const add = (item: ObstacleItem) => {
    // Captions reach only the plan, so they cost the first search nothing. Removal has to keep the
    // same split.
    if (!item.isCaption) field.add(item)
    plan.add(item)
  }
  const findWay = (query: PathQuery) => {
    // A way handed in as `present` replaces the search, and without `net` no second look follows.
    const way = query.present ?? findCells(field, query)
    return query.net ? lookAgain(plan, query, way) : way
  }
  return {
    handleMessage(message: WorkerRequest) {
      switch (message?.type) {
        case 'addItemAsObstacle':
          add(message.data)
          return post({ type: 'addItemAsObstacleResult', data: { id: message.data.id, done: true } })
        case 'addItemsAsObstacle':
          for (const item of message.data.items) add(item)
          return post({ type: 'addItemAsObstacleResult', data: { id: message.data.id, done: true } })
        case 'removeItemObstacle':
          if (!message.data.isCaption) field.remove(message.data)
          plan.remove(message.data)
          return post({ type: 'removeItemObstacleResult', data: { id: message.data.id, done: true } })
        case 'clearObstacle':
          plan.clear()
          return field.clear()
        case 'findPath': {
          const { requestId, lineId, isOh } = message.data
          const path = findWay(message.data)
          // Two cells (1, 2) and (3, 2) become 1, 2, 3, 2.
          const answer = isOh ? path.flatMap(({ x, y }) => [x, y]) : path
          return post({ type: 'pathResult', data: { requestId, lineId, path: answer } })
        }
      }
    },
  }
}
