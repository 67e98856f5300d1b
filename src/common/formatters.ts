/** How dates and counts are shown. */
const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

type DateValue = Date | number | string | null | undefined

export const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Null for what is no date. Zero is one, an empty text isn't. */
function toDate(value: DateValue): Date | null {
  if (value === null || value === undefined || value === '') return null
  const date = new Date(value)
  return Number.isNaN(date.getTime()) ? null : date
}

/** Local time in the pattern's form: YYYY, MM, DD, HH, mm and ss, or M, D, H, m and s without leading zeros. */
export function formatDate(value: DateValue, pattern = 'YYYY-MM-DD HH:mm:ss'): string {
  const date = toDate(value)
  if (!date) return ''
  const parts: Record<string, number> = {
    M: date.getMonth() + 1,
    D: date.getDate(),
    H: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  }
  return pattern.replace(/YYYY|MM|DD|HH|mm|ss|[MDHms]/g, (token) => {
    if (token === 'YYYY') return String(date.getFullYear())
    const part = parts[token[0]!]!
    return token.length === 2 ? twoDigits(part) : String(part)
  })
}

/** How long ago it was, or the date when that is more than a year. */
export function formatRelativeTime(value: DateValue, now = Date.now()): string {
  const date = toDate(value)
  if (!date) return ''
  const elapsed = now - date.getTime()
  if (elapsed < 5 * MINUTE) return '刚刚'
  if (elapsed < HOUR) return `${Math.floor(elapsed / MINUTE)}分钟前`
  if (elapsed < DAY) return `${Math.floor(elapsed / HOUR)}小时前`
  if (elapsed < 7 * DAY) return `${Math.floor(elapsed / DAY)}天前`
  if (elapsed < 30 * DAY) return `${Math.floor(elapsed / (7 * DAY))}周前`
  if (elapsed < 365 * DAY) return `${Math.floor(elapsed / (30 * DAY))}个月前`
  return formatDate(date, 'YYYY-MM-DD')
}

export function formatCount(count: number): string {
  if (count >= 100_000) return '10w+'
  return count >= 10_000 ? `${(count / 10_000).toFixed(2)}万` : String(count)
}
