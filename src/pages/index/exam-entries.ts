/*
 * Holds the ways into the theory exam as three groups of links, all made by entry, which completes
 * the icon and page paths. Different entries may lead to the same page and differ in the query
 * alone.
 */
import { LEAN_LIST, PRONE_LIST } from '#records/exam.ts'

/** A way into the theory exam. */
export interface ExamEntry {
  title: string
  icon: string
  path: string
}

/**
 * The path may bring its own query; it is appended unchanged.
 */
const entry = (title: string, icon: string, path: string): ExamEntry => ({
  title,
  icon: `/static/img/icon/${icon}.png`,
  path: `/pages/kl-test/${path}`,
})

export const HEROES = [
  entry('全题练习', 'qtlx', 'quiz?mode=practice&type=all'),
  entry('模拟考试', 'mnks', 'mock-exam-start'),
]

export const TILES = [
  entry('专项练题', 'zxlt', 'practice-select?mode=specific'),
  entry('考点突破', 'kqmj', 'practice-select?mode=category'),
  entry('易错题', 'yct', `quiz?mode=practice&category_id=${PRONE_LIST}`),
  entry('我的错题', 'wdct', 'quiz?mode=practice&isError=true'),
  entry('成绩单', 'cjd', 'score-report'),
  entry('我的收藏', 'wdsc', 'quiz?mode=practice&isFav=true'),
]

/**
 * The mock exam and the wrong answers lead where their namesakes above do, under other icons.
 */
export const ROWS = [
  entry('速记口诀', 'sjkj', 'memorize-catalog'),
  entry('精简题库', 'jjtk', `quiz?mode=practice&category_id=${LEAN_LIST}`),
  entry('模拟考试', 'mnks2', 'mock-exam-start'),
  entry('错题巩固', 'dtgg', 'quiz?mode=practice&isError=true'),
]
