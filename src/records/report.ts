/*
 * Turns the raw fields of a report into a checked `Report`: both codes must be keys of their
 * tables, `WORK_KINDS` and `REPORT_REASONS`, and the other texts are bounded by length.
 */
import { type Input, Refusal, text } from './parse.ts'
import { WORK_KINDS, type WorkKindName } from './work-kinds.ts'

/** Why something may be reported, in the order in which people choose; the codes are what is stored. */
export const REPORT_REASONS = {
  sexual: '色情低俗',
  violence_illegal: '暴力、违法或危险内容',
  spam: '垃圾广告',
  infringement: '侵权或抄袭',
  misleading: '虚假、误导性技术内容',
  other: '其他',
} as const

export const MAX_REPORT = 300

export interface Report {
  contentType: WorkKindName
  contentId: string
  reason: string
  report: string
  contact: string
}

export function parseReport(input: Input): Report {
  const [contentType, reason] = [text(input, 'contentType', { max: 20 }), text(input, 'reasonCode', { max: 50 })]
  // Own keys only, so 'constructor' or 'toString' is refused too, which `in` would let through.
  // The cast to `WorkKindName` below relies on this check.
  if (!Object.hasOwn(WORK_KINDS, contentType)) throw new Refusal('不支持举报这类内容')
  if (!Object.hasOwn(REPORT_REASONS, reason)) throw new Refusal('请选择举报原因')
  return {
    contentType: contentType as WorkKindName,
    contentId: text(input, 'contentId', { label: '作品', min: 1, max: 100 }),
    reason,
    report: text(input, 'reportContent', { label: '举报内容', min: 1, max: MAX_REPORT }),
    contact: text(input, 'contactInfo', { label: '联系方式', min: 1, max: MAX_REPORT }),
  }
}
