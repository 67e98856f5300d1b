import { type Input, wholeNumber } from './parse.ts'

export interface ChangeLogEntry {
  _id: string
  title: string
  content: string
  changeTime: string
}

export const parsePage = (input: Input) => ({
  pageSize: wholeNumber(input, 'pageSize', { min: 1, max: 50, fallback: 10 }),
  pageNumber: wholeNumber(input, 'pageNumber', { min: 1, max: 1_000_000, fallback: 1 }),
})
