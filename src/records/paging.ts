import { type Input, wholeNumber } from './parse.ts'

/** Which part of a list is asked for; pages count from 1. */
export const parsePage = (input: Input, fallback = 10) => ({
  pageSize: wholeNumber(input, 'pageSize', { min: 1, max: 100, fallback }),
  pageNumber: wholeNumber(input, 'pageNumber', { min: 1, max: 1_000_000, fallback: 1 }),
})
