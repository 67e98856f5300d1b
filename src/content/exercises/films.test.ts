/*
 * Checks the films that explain the exercises: their captions against the source, their
 * fingerprints against the present exercise, and the video files against limits for phones. The
 * caption test needs no film, while the other two work on the mp4 files found in the folder.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { fingerprintOf } from '#content/testing/film-shows.ts'
import { readFilmHead } from '#content/testing/read-film-head.ts'
import { EXERCISES } from './index.ts'
import { EXERCISE_SOURCES } from './sources.ts'

test('each film has its captions: from the first wire on, in the order of the wires, and for every step of the proof', () => {
  for (const { key, panel, proof, film } of EXERCISE_SOURCES) {
    // A caption whose wire is not in the panel, perhaps through a changed marking, gets -1 here.
    const places = Object.keys(film.wiring).map((wire) => panel.wires.indexOf(wire))
    expect(places[0], `${key}: the first wire has a caption`).toBe(0)
    // Catches strays, repeats and wrong order at once: [0, 7, -1] would sort to [-1, 0, 7] and
    // differ.
    expect(places, `${key}: captions in the order of the wires`).toEqual([...new Set(places)].sort((a, b) => a - b))
    expect(film.proof, key).toHaveLength(proof.length)
  }
})

const folder = fileURLToPath(new URL('./films/', import.meta.url))
/**
 * Without the folder the list is empty: nothing can be stale, and the test of the files is
 * skipped.
 */
const filmed = existsSync(folder) ? readdirSync(folder).filter((name) => name.endsWith('.mp4')) : []

test('each film shows its exercise as it is now', () => {
  const stale = filmed
    .map((name) => name.replace('.mp4', ''))
    .filter((key) => {
      const source = EXERCISE_SOURCES.find((exercise) => exercise.key === key)
      const made = EXERCISES.find((exercise) => exercise.key === key)
      // Each film needs its JSON file beside it; if that is missing, reading throws and the test
      // fails.
      const { shows } = JSON.parse(readFileSync(`${folder}${key}.json`, 'utf8'))
      return !source || !made || fingerprintOf(source, made) !== shows
    })
  expect(stale, `Film them anew: node scripts/films.mjs ${stale.join(' ')}`).toEqual([])
})

test.runIf(filmed.length > 0)('films play on every phone, begin at once, and are short and small', () => {
  let all = 0
  for (const name of filmed) {
    const { size } = statSync(`${folder}${name}`)
    const { parts, codec, level, seconds, width, height } = readFilmHead(readFileSync(`${folder}${name}`))
    expect([codec, level <= 32, height > width], name).toEqual(['avc1', true, true])
    // With "moov" ahead of the picture data a player can start before it has the whole file.
    expect(parts.slice(0, 2), `${name} tells its head before its pictures`).toEqual(['ftyp', 'moov'])
    expect(seconds, name).toBeGreaterThan(20)
    expect(seconds, name).toBeLessThanOrEqual(100)
    // 600,000 bytes in 30 seconds come to 1,200,000 a minute, which is already too much.
    expect((size / seconds) * 60, `${name}: bytes a minute`).toBeLessThan(1_200_000)
    all += size
  }
  expect(all).toBeLessThan(50_000_000)
})
