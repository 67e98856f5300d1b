/*
 * Checks the lesson tables of the six courses as one flattened list, by count, number format and
 * length of description.
 */
import { expect, test } from 'vitest'
import { COURSES } from './index.ts'

test('lessons are counted across all courses, each once, and say in a few lines what they are about', () => {
  const lessons = Object.values(COURSES).flat()
  const numbers = lessons.map(([number]) => number)
  expect([lessons.length, new Set(numbers).size]).toEqual([168, 168])
  // Numbers from 000 to 161 pass, with an optional .0 to .3: 161.3 is accepted, 162 is not.
  expect(numbers.filter((number) => !/^(0\d\d|1[0-5]\d|16[01])(\.[0-3])?$/.test(number))).toEqual([])
  expect(lessons.filter(([, , info]) => info.length < 23 || info.length > 101)).toEqual([])
})
