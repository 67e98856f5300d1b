import { expect, test } from 'vitest'
import { Pin } from '#view/wiring/wires/pin.ts'
import { DC_LOAD_24V_EITHER, DC_LOAD_24V_POSITIVE_FIRST, evaluateDcLoadSupply } from './dc-nets.ts'

/** Ends of a load: the first on the plus of source A, the second on the minus of `returnsTo`. */
function ends(voltage: number, returnsTo = 'A') {
  const [plus, minus] = ['plus', 'minus'].map((id) => new Pin(id, { x: 0, y: 0 }, 0, null, 0, {})) as [Pin, Pin]
  Object.assign(plus, {
    resolvedWireDcPolarity: 'positive',
    resolvedWireDcSourceId: 'A',
    resolvedWireDcVoltage: voltage,
  })
  Object.assign(minus, { resolvedWireDcPolarity: 'negative', resolvedWireDcSourceId: returnsTo })
  const snapshot = {
    referenceRootByPinId: new Map([['minus', 'net']]),
    sourceIdsByReferenceRoot: new Map([['net', new Set([returnsTo])]]),
    joinedSourceIds: new Map([['A', new Set(['A'])]]),
    shortCircuitedSourceIds: new Set<string>(),
  }
  return { plus, minus, snapshot }
}

test.each([
  [21.6, 'powered'],
  [26.4, 'powered'],
  [26.5, 'voltage'],
  [10, 'voltage'],
])('a 24 V load on %d V', (voltage, answer) => {
  const { plus, minus, snapshot } = ends(voltage)
  const supply = evaluateDcLoadSupply(minus, plus, snapshot, DC_LOAD_24V_EITHER)
  expect(supply.kind === 'open' ? supply.reason : supply.kind).toBe(answer)
})

test('plus and minus must belong to one source, and some loads can be turned round', () => {
  const { plus, minus, snapshot } = ends(24)
  expect(evaluateDcLoadSupply(minus, plus, snapshot, DC_LOAD_24V_POSITIVE_FIRST)).toEqual({
    kind: 'open',
    reason: 'polarity',
  })
  const other = ends(24, 'B')
  expect(evaluateDcLoadSupply(other.plus, other.minus, other.snapshot)).toEqual({ kind: 'open', reason: 'reference' })
})
