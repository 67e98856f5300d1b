/*
 * Bundles the editor's work into a single script, loads it into a slowed page and has it measured
 * once for each dialect. Each timed operation becomes a row with its limit and whether it was
 * kept.
 */
import { fileURLToPath } from 'node:url'
import { build, type Rollup } from 'vite'
import { DIALECTS } from '../../src/plc/types.ts'
import { openBrowser } from '../browser.ts'

/** The whole program within 50 ms, one edit within 2, in a browser as slow as a phone's. */
const SLOWDOWN = 4
/**
 * Goes by how the name begins, so 'convert back' gets 50 ms too, while 'change a coil' gets 2.
 * Renaming an operation in `measure` can change its limit.
 */
const limitOf = (name: string) => (/^(convert|check|export)/.test(name) ? 50 : 2)

async function bundle(): Promise<string> {
  const entry = fileURLToPath(new URL('plc-work.ts', import.meta.url))
  // This format puts the exports into a global variable of the given name, which the text passed
  // to `evaluate` below relies on.
  const lib = { entry, formats: ['iife' as const], name: 'plcWork' }
  const built = await build({ configFile: false, logLevel: 'warn', build: { write: false, lib } })
  return (built as Rollup.RollupOutput[])[0]!.output[0].code
}

export default async function run() {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage()
    await page.addScriptTag({ content: await bundle() })
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    const rows = []
    for (const dialect of DIALECTS) {
      const times = await page.evaluate<Record<string, number>>(`plcWork.measure('${dialect}')`)
      for (const [name, ms] of Object.entries(times)) {
        // The unrounded time decides: 2.004 ms is shown as 2 and still fails a limit of 2.
        rows.push({ dialect, name, ms: Number(ms.toFixed(2)), limit: limitOf(name), ok: ms <= limitOf(name) })
      }
    }
    return rows
  } finally {
    await browser.close()
  }
}
