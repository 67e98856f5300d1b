/*
 * Checks where texts without "|" marks are split, by joining the pieces with "/".
 */
import { expect, test } from 'vitest'
import { phrases } from './phrases.ts'

test.each([
  ['220V电路，自由搭建家庭用电场景', '220V/电路，/自由/搭建/家庭用电场景'],
  ['用户分享集，汲取元件组合灵感', '用户/分享集，/汲取/元件/组合/灵感'],
  ['S7 风格梯形图编辑与仿真', 'S7 /风格/梯形图编辑与仿真'],
])('%s', (text, broken) => expect(phrases(text).join('/')).toBe(broken))
