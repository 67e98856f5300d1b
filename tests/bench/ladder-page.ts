// Runs inside the browser: plays the ladder editor's page to the real view, with a program of 200 rungs.
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { ViewLink } from '#view/bridge/view-link.ts'
import { FONT_FAMILY, type Point } from '#view/canvas/index.ts'
import type { Commands, Events, LogicTrace, SimulationState } from '#view/ladder/commands.ts'
import view from '#view/ladder/index.ts'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { explore, frames, nextFrame, painted, swing } from './frames.ts'

const RUNGS = 200
/**
 * With 200 rungs that makes 1000 contacts, each of which has a result in every simulated state.
 */
const CONTACTS = 5

const contact = (id: string, ref: string, op = 'no') => ({ id, type: 'contact' as const, op, ref })

/**
 * Everything follows from the number: rung 9 has X10, M10, X12, M12 (normally closed) and X14, and
 * a coil on Y1. Every fourth rung, from rung 0 on, has a timer instead. The ids made here are used
 * again by the patches and the simulated states, so they must change together.
 */
function rung(n: number): LadderRung {
  const ref = (i: number) => (i % 2 ? `M${n + i}` : `X${(n % 8) * 10 + i}`)
  const children = Array.from({ length: CONTACTS }, (_, i) => contact(`r${n}c${i}`, ref(i), i === 3 ? 'nc' : 'no'))
  const output = n % 4 ? { type: 'coil', op: 'out', target: `Y${n % 8}` } : { type: 'ton', timer: `T${n}`, preset: 50 }
  return {
    id: `r${n}`,
    title: `电机 ${n + 1} 起动`,
    condition: { id: `s${n}`, type: 'series', children },
    actions: [{ id: `a${n}`, ...output }],
  }
}

const program = (): PlcProgramDocument => ({
  version: 'ladder-ui-0.1',
  dialect: 'fx',
  metadata: { name: '大型程序', description: '两百个梯级' },
  scanDefaultMs: 10,
  rungs: Array.from({ length: RUNGS }, (_, n) => rung(n)),
})

const container = document.getElementById('canvas')!
// The editor's own page has written Chinese before, its name in bold: reading those fonts isn't the ladder's work.
const pageTitle = document.createElement('p')
pageTitle.innerHTML = '<b>PLC 编程</b> 梯形图'
Object.assign(pageTitle.style, { position: 'fixed', zIndex: '-1', fontFamily: FONT_FAMILY })
document.body.append(pageTitle)
const link = new ViewLink<Commands, Events>()
const heard = new Map<string, (payload: unknown) => void>()
/**
 * One listener is kept for each type: asking again before the event comes replaces the first,
 * whose promise then never settles.
 */
const next = <Name extends keyof Events & string>(type: Name) =>
  new Promise<Events[Name]>((resolve) => heard.set(type, resolve as (payload: unknown) => void))
link.onEvent(({ type, payload }) => heard.get(type)?.(payload))
/**
 * Listened for before the view is opened, or an event sent during the opening would be lost.
 */
const ready = next('runtime.ready')
link.open(view, container)

/** From the command to the picture. */
async function time(send: () => void): Promise<number> {
  const began = performance.now()
  send()
  await painted()
  return performance.now() - began
}

async function open() {
  await ready
  // The program is built before the clock starts, so only sending and drawing it are timed.
  const document = program()
  return time(() => link.send('plc.document.load', { document }))
}

// Fingers that only a script knows can't be captured.
container.setPointerCapture = () => {}
/**
 * The x is fixed, so these fingers only ever move up and down.
 */
const touch = (type: string, clientY: number) =>
  container.dispatchEvent(
    new PointerEvent(type, { bubbles: true, pointerId: 1, pointerType: 'touch', clientX: 195, clientY }),
  )

async function scroll() {
  // Far enough from the top that the finger's swing of 380 px either way has room to scroll.
  link.send('plc.viewport.scroll', { y: 8000 })
  await painted()
  touch('pointerdown', 420)
  const result = await frames((frame) => touch('pointermove', 420 + swing(frame, 380)))
  touch('pointerup', 420)
  // Lets the view come to rest before it is sent back to the top, where the next measurement
  // begins.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  link.send('plc.viewport.scroll', { preset: 'top' })
  await painted()
  return result
}

/** To rungs that nobody has seen yet. */
async function read() {
  await new Promise((resolve) => setTimeout(resolve, 500))
  // Each swipe starts at 420. When the view goes down, the finger ends at 420 − 28 × 22 = −196,
  // outside the window, which dispatched events allow. The program must be longer than the five
  // swipes down, or blank ground would be counted.
  const drawing = {
    touch: (what: string, at: Point) => touch(`pointer${what}`, at.y),
    start: () => ({ x: 195, y: 420 }),
    content: () => container.getBoundingClientRect(),
  }
  const result = await explore(drawing, ['down', 'down', 'down', 'down', 'down', 'up', 'up'])
  await new Promise((resolve) => setTimeout(resolve, 1500))
  link.send('plc.viewport.scroll', { preset: 'top' })
  await painted()
  return result
}

/**
 * Shared by both kinds of edit, so that successive patches differ and there is something to draw
 * each time.
 */
let edits = 0

/** Another address for a contact of the first rung. */
function edit() {
  const changed = rung(0)
  edits++
  // Rung 0 has a timer as its action, and its address is what changes: T1, then T2 and so on.
  changed.actions[0]!.timer = `T${edits}`
  return time(() => link.send('plc.document.patch', { kind: 'rung', rungId: 'r0', rung: changed }))
}

/** The first rung gets another branch, so that all others move down. */
function grow() {
  const changed = rung(0)
  edits++
  // One to three branches: for the counts 1, 2 and 3 there are 2, 3 and 1. Two calls in a row
  // never give the same number, so the rungs below have to move.
  const branches = Array.from({ length: 1 + (edits % 3) }, (_, i) => contact(`p${i}`, `M${i}`))
  changed.condition = { id: 's0', type: 'parallel', children: branches }
  return time(() => link.send('plc.document.patch', { kind: 'rung', rungId: 'r0', rung: changed }))
}

/** Contacts of the selected first rung come and go at random; in the end one is left. */
async function changeMind() {
  const random = seeded(7)
  const keep = (count: number) => {
    const changed = rung(0)
    // Cutting the length keeps the first contacts with their ids. The check is for the type: this
    // rung is always a series.
    if ('children' in changed.condition) changed.condition.children.length = count
    return time(() => link.send('plc.document.patch', { kind: 'rung', rungId: 'r0', rung: changed }))
  }
  touchAt(150)
  for (let step = 0; step < 20; step++) {
    // About seven steps in ten change the rung, a draw of 0.5 leaving 1 + 2 = 3 contacts; the
    // others tap somewhere between 90 and 190 px.
    if (random() < 0.7) await keep(1 + Math.floor(random() * CONTACTS))
    else touchAt(90 + random() * 100)
  }
  // Whatever the random steps have left, the last change goes from two contacts to one.
  await keep(2)
  await keep(1)
}

const select = () => time(() => touchAt(600))
function touchAt(y: number) {
  touch('pointerdown', y)
  touch('pointerup', y)
}

/** The program after a scan; every second contact of a few rungs has changed since the last one. */
function scan(cycle: number): SimulationState {
  // In one rung of seven every second contact is on, and which ones changes with the cycle. In the
  // others contacts 1, 2 and 4 are on, whatever the cycle.
  const isOn = (n: number, i: number) => (n % 7 === cycle % 7 ? (i + cycle) % 2 === 0 : i % 3 > 0)
  const logicTraces: Record<string, LogicTrace> = {}
  const rungStates: Record<string, boolean> = {}
  for (let n = 0; n < RUNGS; n++) {
    const children = Array.from({ length: CONTACTS }, (_, i) => ({
      id: `r${n}c${i}`,
      result: isOn(n, i),
      children: [],
    }))
    // Contacts in series conduct only if all of them do.
    rungStates[`r${n}`] = children.every(({ result }) => result)
    logicTraces[`s${n}`] = { id: `s${n}`, result: rungStates[`r${n}`]!, children }
  }
  // The 50 rungs with a timer are 0, 4, 8 and so on, hence T0, T4, T8; each has run 33 ms longer
  // in the next state.
  const timers = Array.from({ length: RUNGS / 4 }, (_, n) => [`T${4 * n}`, cycle * 33])
  return { rungStates, logicTraces, outputBranchStates: {}, timerElapsedMsByRef: Object.fromEntries(timers) }
}
/**
 * Made when the page loads, so that building the states isn't counted as script time of a run.
 */
const scans = Array.from({ length: 30 }, (_, cycle) => scan(cycle))

/** One state on each frame. */
async function run(): Promise<number> {
  for (const state of scans) {
    link.send('plc.simulation.state.set', state)
    await nextFrame()
  }
  // The caller divides the script time by this number.
  return scans.length
}
const stop = () => link.send('plc.simulation.clear')

function exportPng() {
  // The listener must stand before the command goes out, or a quick answer would be missed.
  const result = next('export.png.result')
  link.send('export.png', { requestId: 'png', background: '#ffffff' })
  return result
}

const resize = (height: number) => {
  container.style.height = `${height}px`
}

Object.assign(window, { bench: { exportPng, resize, open, scroll, read, edit, grow, select, run, stop, changeMind } })
