import { openBrowser, PHONE } from '../browser.ts'
import { bundlePage } from '../bundle.ts'

const median = (times: number[]) => `${Math.round(times.sort((a, b) => a - b)[times.length >> 1]!)} ms`

/** On a phone: a browser slowed four times. */
export default async () => {
  const browser = await openBrowser()
  try {
    const script = await bundlePage('tests/bench/checker-page.ts')
    const time = async (withKnot: boolean) => {
      const first: number[] = []
      const later: number[] = []
      for (let opened = 0; opened < 5; opened++) {
        const page = await browser.newPage(PHONE)
        await page.addScriptTag({ content: script })
        const devtools = await page.context().newCDPSession(page)
        await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
        const check = () => page.evaluate<number>(`page.check(${withKnot})`)
        first.push(await check())
        for (let run = 0; run < 5; run++) later.push(await check())
        await page.close()
      }
      return { 'first check of a page': median(first), 'later ones': median(later) }
    }
    return [
      { what: '100 devices, 1,000 pins, 300 wires', goal: 'under 100 ms', ...(await time(false)) },
      { what: 'with 11,520 ways to exchange terminals', goal: 'under 500 ms', ...(await time(true)) },
    ]
  } finally {
    await browser.close()
  }
}
