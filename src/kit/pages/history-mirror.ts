/** The parts of the browser's history that are used here. */
export type BrowserHistory = Pick<History, 'go' | 'pushState' | 'replaceState' | 'state'>

interface Callbacks {
  /** The addresses that should lie in the history, lowest first, one for each step that "back" can take. */
  wanted(): string[]
  /** The user went back this many steps. What is wanted afterwards is put right again. */
  back(steps: number): void
  /** The user came to an address that the app did not open itself: typed in, or with "forward". */
  visit(url: string): void
}

interface State {
  position: number
  url: string
  /** The addresses under this one, lowest first: what a reload leaves to go back to. */
  below: string[]
}

/**
 * Keeps the browser's history as deep as the app's own layers, so that the phone's back key and gesture reach the app
 * as long as there is something to go back to, and leave it when there is not.
 */
export class HistoryMirror {
  private readonly browser: BrowserHistory
  private readonly callbacks: Callbacks
  private position: number
  /** The browser moves on our behalf and will report it. */
  private moving = false

  constructor(browser: BrowserHistory, callbacks: Callbacks) {
    this.browser = browser
    this.callbacks = callbacks
    this.position = stateOf(browser.state)?.position ?? 0
  }

  /** The pages that lay under this one before the app was reloaded, lowest first. */
  earlierPages(home: string): string[] {
    // An entry that an older version has left doesn't tell them.
    const { url, below = this.position > 0 ? [home] : [] } = stateOf(this.browser.state) ?? {}
    // With a dialog open, or on a page that wants a word, the page's own address lies there twice.
    return below.at(-1) === url ? below.slice(0, -1) : below
  }

  /** Brings the browser's history in line with what is wanted; the app calls it after every change. */
  sync() {
    if (this.moving) return
    const urls = this.callbacks.wanted()
    const last = urls.length - 1
    if (this.position > last) return this.move(last - this.position)
    this.write('replaceState', urls)
    while (this.position < last) {
      this.position += 1
      this.write('pushState', urls)
    }
  }

  /** For the browser's "popstate" event; `hash` is the address it shows now. */
  arrived(state: unknown, hash: string) {
    const known = stateOf(state)
    // Without a state of ours the address was typed, or a link was followed: the browser made the step itself.
    const steps = known ? known.position - this.position : 1
    this.position += steps
    if (this.moving) {
      this.moving = false
      this.sync()
      return
    }
    if (steps < 0) {
      this.callbacks.back(-steps)
      const missing = this.callbacks.wanted().length - 1 - this.position
      // The app stays where it was. Its entries still lie ahead; new ones, made without a tap, browsers would skip.
      if (missing > 0 && missing <= -steps) return this.move(missing)
    } else if (steps > 0) this.callbacks.visit(known?.url ?? hash.replace(/^#/, ''))
    this.sync()
  }

  private move(steps: number) {
    this.moving = true
    this.browser.go(steps)
  }

  private write(method: 'pushState' | 'replaceState', urls: string[]) {
    const state: State = { position: this.position, url: urls[this.position]!, below: urls.slice(0, this.position) }
    if (method === 'replaceState' && JSON.stringify(state) === JSON.stringify(this.browser.state)) return
    this.browser[method](state, '', `#${state.url}`)
  }
}

function stateOf(state: unknown): State | null {
  return state && typeof (state as State).position === 'number' ? (state as State) : null
}
