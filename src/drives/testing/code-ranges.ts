/** Codes of parameters, those that follow each other as a range: a test then names the one that is missing or new. */
export function codeRanges(codes: readonly string[]): string {
  const ranges: { first: string; last: string }[] = []
  for (const code of [...codes].sort()) {
    const range = ranges.at(-1)
    const isNext =
      range?.last.slice(0, -2) === code.slice(0, -2) && Number(code.slice(-2)) - Number(range.last.slice(-2)) === 1
    if (range && isNext) range.last = code
    else ranges.push({ first: code, last: code })
  }
  return ranges.map(({ first, last }) => (first === last ? first : `${first}…${last.slice(-2)}`)).join(' ')
}
