import { type Input, wholeNumber } from './parse.ts'

/** What an action that lists something is asked for. */
export interface PageQuery {
  pageSize: number
  /** From 1. */
  pageNumber: number
  /** The last reply's `next`, for lists that change while somebody reads them. */
  after?: string
}

/** Which part of a list is asked for; pages count from 1. */
export const parsePage = (input: Input, fallback = 10) => ({
  pageSize: wholeNumber(input, 'pageSize', { min: 1, max: 100, fallback }),
  pageNumber: wholeNumber(input, 'pageNumber', { min: 1, max: 1_000_000, fallback: 1 }),
})
