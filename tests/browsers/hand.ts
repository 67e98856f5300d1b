import { setTimeout as wait } from 'node:timers/promises'
import type { Browser } from './browser.ts'

interface Place {
  x: number
  y: number
}

const PATIENCE = 30_000

/** Asks again until there is an answer. A browser that loads a page may refuse one. */
export async function until<Answer>(what: string, ask: () => Promise<Answer>): Promise<NonNullable<Answer>> {
  const end = Date.now() + PATIENCE
  let refused: unknown
  while (Date.now() < end) {
    try {
      const answer = await ask()
      if (answer) return answer
      refused = undefined
    } catch (error) {
      refused = error
    }
    await wait(100)
  }
  throw new Error(`In vain: ${what}`, { cause: refused })
}

type WatchedPage = typeof globalThis & { click?: Promise<boolean> }

/** In a page: hears the next click, whoever it is for. */
function watchForClick() {
  ;(globalThis as WatchedPage).click = new Promise((resolve) => {
    addEventListener('click', () => resolve(true), { capture: true, once: true })
  })
}

/** In the page after a touch. A click may come late, and a second one would do harm. */
function hasClicked() {
  const { click = true } = globalThis as WatchedPage
  return Promise.race([click, new Promise<boolean>((resolve) => setTimeout(resolve, 1000, false))])
}

/** Someone who reads the page and touches what it says. */
export function handAt(browser: Browser) {
  /** Where the text can be touched that an element shows or goes by; of several, the first that nothing covers. */
  const find = (text: string): Promise<Place | null> =>
    browser.evaluate((wanted) => {
      // Where there is a mouse, a tool tells its key as well: "后退 Alt+Z".
      const goesByIt = (one: Element) =>
        [one.textContent, one.getAttribute('aria-label'), one.getAttribute('placeholder')].some(
          (name) => name && name.trim().replace(/ (Alt\+)?[A-Z]$/, '') === wanted,
        )
      for (const one of Array.from(document.body.querySelectorAll('*'))) {
        if (!goesByIt(one) || Array.from(one.children).some(goesByIt)) continue
        let box = one.getBoundingClientRect()
        if (box.width && (box.top < 0 || box.bottom > innerHeight)) {
          one.scrollIntoView({ block: 'center' })
          box = one.getBoundingClientRect()
        }
        const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
        const top = document.elementFromPoint(place.x, place.y)
        if (top && top !== document.body && (one.contains(top) || top.contains(one))) return place
      }
      return null
    }, text)

  /** Once it has come to rest. */
  async function placeOf(text: string): Promise<Place> {
    let last: Place | null = null
    return until(`“${text}” can't be touched`, async () => {
      const place = await find(text)
      const rests = place && last && place.x === last.x && place.y === last.y
      last = place
      return rests ? place : null
    })
  }

  /** Also where it acts as the finger goes down, and would take a second touch for another step. */
  async function press(...texts: string[]) {
    for (const text of texts) {
      const { x, y } = await placeOf(text)
      await browser.tapAt(x, y)
    }
  }

  /** Whether the touch brought a click. */
  async function click(text: string): Promise<boolean> {
    const { x, y } = await placeOf(text)
    await browser.evaluate(watchForClick)
    await browser.tapAt(x, y)
    // Whatever has put another page here was a click as well.
    return browser.evaluate(hasClicked).catch(() => true)
  }

  /** A busy machine makes a touch so long that the browser takes it for none; then it is done again. */
  async function tap(...texts: string[]) {
    for (const text of texts)
      for (let tries = 1; !(await click(text)); tries++)
        if (tries === 10) throw new Error(`In vain: “${text}” takes no tap`)
  }

  return {
    tap,
    press,
    see: (text: string) =>
      until(`“${text}” isn't there`, () =>
        browser.evaluate((wanted) => document.body.textContent!.includes(wanted), text),
      ),
    async fill(field: string, text: string) {
      await tap(field)
      await until(`“${field}” has the focus`, () =>
        browser.evaluate((wanted) => document.activeElement?.getAttribute('placeholder') === wanted, field),
      )
      await browser.type(text)
    },
  }
}
