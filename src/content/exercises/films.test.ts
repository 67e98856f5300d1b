import { expect, test } from 'vitest'
import { EXERCISE_SOURCES } from './sources.ts'

test('each film has its captions: from the first wire on, in the order of the wires, and for every step of the proof', () => {
  for (const { key, panel, proof, film } of EXERCISE_SOURCES) {
    const places = Object.keys(film.wiring).map((wire) => panel.wires.indexOf(wire))
    expect(places[0], `${key}: the first wire has a caption`).toBe(0)
    expect(places, `${key}: captions in the order of the wires`).toEqual([...new Set(places)].sort((a, b) => a - b))
    expect(film.proof, key).toHaveLength(proof.length)
  }
})
