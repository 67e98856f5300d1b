/** How many files of tests/ run at once. Each has a browser, a server and a database of its own: much for a weak machine. */
export function browserWorkers(): number {
  const set = process.env.BROWSER_WORKERS?.trim()
  if (!set) return 4
  if (/^[1-9]\d?$/.test(set)) return Number(set)
  console.error(`BROWSER_WORKERS is "${set}", but must be a whole number from 1 to 99.`)
  process.exit(1)
}
