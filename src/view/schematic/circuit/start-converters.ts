import type { LoadKind } from '#catalogue/symbols/record.ts'
import type { Terminals } from './load-result.ts'
import { isSameResult, type LoadResult, type LoadResults } from './load-result.ts'
import { converterOutputs, evaluateLoad } from './loads.ts'
import type { Net } from './net.ts'

export interface PlacedLoad {
  id: string
  load: LoadKind
  firstPin: number
  at: Terminals
}

/** Makes the outputs of converters feed what their last results say. */
export function feedOutputs(net: Net, loads: readonly PlacedLoad[], results: LoadResults) {
  for (const { id, load, firstPin } of loads)
    for (const [pin, kind] of converterOutputs(load, results.get(id))) net.feed(firstPin + pin, kind)
}

const MAX_ROUNDS = 12

/**
 * Finds what converters give of which nothing is known yet, while every contact stays as it is. Without this a circuit
 * that was saved while it ran would stop when it is opened: its coils would be asked before the transformer feeds them.
 */
export function startConverters(net: Net, loads: readonly PlacedLoad[], known: LoadResults): LoadResults {
  const unknown = loads.filter(({ id, load }) => !known.has(id) && converterOutputs(load, null).length > 0)
  const results = new Map<string, LoadResult>(known)
  // One behind the other, each needs a round; a ring of them needn't settle.
  for (let round = 0; round < Math.min(unknown.length, MAX_ROUNDS); round++) {
    feedOutputs(net, loads, results)
    net.propagate()
    let changed = false
    for (const { id, load, at } of unknown) {
      const result = evaluateLoad(load, at, 'solver')
      changed ||= !isSameResult(result, results.get(id))
      results.set(id, result)
    }
    if (!changed) break
  }
  return results
}
