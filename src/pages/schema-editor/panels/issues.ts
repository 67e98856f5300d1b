import type { CheckIssue } from '#view/schematic/commands.ts'

export const SEVERITIES = { error: '错误', warning: '警告', info: '提示' } as const
const RANKS = Object.keys(SEVERITIES)

const OTHER = '其他'
const CATEGORIES = [
  '电源冲突',
  '线圈检查',
  '电机检查',
  '电源转换',
  '信号测量',
  '设备完整性',
  '设备关联',
  '接线完整性',
  OTHER,
]

export interface IssueGroup {
  category: string
  issues: CheckIssue[]
}

const categoryOf = ({ category }: CheckIssue) => category || OTHER
const severityRank = ({ severity }: CheckIssue) => RANKS.indexOf(severity)
/** What isn't in the list comes last. */
const categoryRank = (category: string) => (CATEGORIES.includes(category) ? CATEGORIES.indexOf(category) : 9)

/** The issues by category; those that weigh most come first. */
export function groupIssues(issues: readonly CheckIssue[]): IssueGroup[] {
  const sorted = [...issues].sort(
    (a, b) =>
      severityRank(a) - severityRank(b) ||
      categoryRank(categoryOf(a)) - categoryRank(categoryOf(b)) ||
      a.title.localeCompare(b.title, 'zh-CN'),
  )
  const groups = new Map<string, CheckIssue[]>()
  for (const issue of sorted) groups.set(categoryOf(issue), [...(groups.get(categoryOf(issue)) ?? []), issue])
  // In the order in which their first, and worst, issue appears.
  return Array.from(groups, ([category, issues]) => ({ category, issues }))
}
