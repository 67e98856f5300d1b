/*
 * Plays one exercise in a browser page and returns the shots of a film: the task card, the wiring,
 * the proof, a mistake and its correction. The steps share one Stage, whose view, caption, glow
 * and page time carry over from one helper to the next, so the order of the calls is the order of
 * the film. Positions for the finger come from a look at the panel before the first wire, while
 * later looks check wires and device states against the exercise and throw on a difference. Last,
 * still shots are shortened if the film has become too long.
 */
import type { Page } from 'playwright-core'
import { JsonCompressor } from '#common/json-compressor.ts'
import type { ExerciseSource, ProofStep } from '#content/exercises/exercise.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { deedsOf, expected, SETTLED_MS } from '#content/testing/play.ts'
import { exerciseHandoffKey } from '#records/hand-overs.ts'
import { startAt, untilOpen } from '../browser.ts'
import { panelOn } from '../panel-on-page.ts'
import { leaveStored } from '../storage.ts'
import { cameraAt, SHOWN_HEIGHT, TOP_BAR } from './camera.ts'
import { FRAMES_PER_SECOND, PAGE_WIDTH, type Shot } from './cutter.ts'
import { Stage } from './stage.ts'
import { showTask } from './task-card.ts'

/** Of the editor below its panel. */
const TOOLS = 57
/** The panel is as large as the film's picture. */
export const PAGE = { width: PAGE_WIDTH, height: Math.round(SHOWN_HEIGHT) + TOP_BAR + TOOLS }

/** Of what is said in every film. */
const SAY = {
  beforeWiring: '接线前先断开总电源，并验电',
  powerOn: '合上 QF，送电',
  allOn: '合上总电源和 QF，送电',
  beforeChange: '改线前先断开 QF，并验电',
  isOff: 'QF 已断开：改线前仍要验电',
  beforeQf: '这根线在 QF 前面：先断开总电源，并验电',
  check: '点校验：它指出接错的是哪一根',
  putRight: '把这根线改回来',
  checkAgain: '再校验一次',
  right: '接线正确',
}

/** Solves an exercise on its page as a teacher does. It throws when the film wouldn't be true. */
export async function giveLesson(page: Page, url: string, source: ExerciseSource): Promise<Shot[]> {
  const { key, title, panel, proof, mistake, film } = source
  const exercise = EXERCISES.find((made) => made.key === key)!
  const conf = JsonCompressor.decompress(exercise.config)
  await page.goto(`${url}/#/pages/index/index`)
  // The clock has to be installed before the editor opens, because Stage.open pauses it and time
  // then moves only through the stage.
  await page.clock.install()
  const { schematicUrl, imgUrl: linkUrl } = exercise
  await leaveStored(page, exerciseHandoffKey, { title, conf, schematicUrl, linkUrl })
  await startAt(page, `${url}/#/pages/editor/index?id=&sceneType=4&practiceMode=1`)
  await untilOpen(page)
  // The zoom comes before the first look: the terminal and device positions taken there serve each
  // later tap, so changing the scale afterwards would make the finger miss.
  await makeRoom(page)
  const look = await panelOn(page)
  const atFirst = await look()
  const { terminal, device } = atFirst
  const { viewsOf } = cameraAt(atFirst)
  let { whole } = cameraAt(atFirst)
  const stage = await Stage.open(page)

  /** Joins two terminals, or takes the wire between them away. */
  const join = async (wire: string, seconds: number, there = true, later: readonly string[] = []) => {
    // The first two views belong to the two ends of this wire. If they differ, the camera also
    // travels between the taps and gets at least 0.9 s for a move instead of 0.55 s. A quick wire
    // of 0.4 s in an unchanged view takes 0.2 s for each end.
    const views = viewsOf([wire, ...later], stage.view)
    const isFar = views[0] !== views[1]
    for (const [at, end] of wire.split(' ').entries()) {
      // This has to be asked before the new view is set, or no tap would get the extra time for a
      // moving camera.
      const moves = stage.view !== views[at]
      stage.view = views[at]!
      // The view arrives before the finger touches anything.
      await stage.tap(
        terminal(end),
        moves ? Math.max(isFar ? 0.9 : 0.55, seconds / 2) : seconds / 2,
        at === 0 && seconds > 1,
      )
    }
    const now = await look()
    const way = now.wire(wire)
    // Throws in both directions: no way though the wire should be there, or a way though it should
    // be gone.
    if (!way === there) throw new Error(`${key}: the wire ${wire} is ${there ? 'missing' : 'still there'}`)
    stage.glow = way
    // Wires run around what stands outermost.
    const grown = cameraAt(now).whole
    // Views are compared by identity. The one on show is replaced before `whole` is, otherwise it
    // would no longer be recognised as the whole panel and would keep its old extent.
    if (stage.view === whole) stage.view = grown
    whole = grown
    await stage.pass(50)
    await stage.look()
  }

  // 1. The task.
  const shots = await showTask(title, source.desc, `dist/app${schematicUrl}`)

  // 2. The wiring. What a stage begins with is shown slowly, the next poles quickly.
  stage.view = whole
  stage.say(SAY.beforeWiring)
  // The next pole of the same pair of devices takes half of this, 0.3 s or 0.4 s.
  const quick = panel.wires.length > 30 ? 0.6 : 0.8
  for (const [at, wire] of panel.wires.entries()) {
    const caption = film.wiring[wire]
    // The wire that is later taken away for the mistake is shown slowly even without a caption, so
    // that it's remembered.
    const matters = caption || wire === mistake[0]
    if (caption) stage.say(caption)
    const isNextPole = at > 0 && devicesOf(wire) === devicesOf(panel.wires[at - 1]!)
    await join(wire, matters ? 1.6 : isNextPole ? quick / 2 : quick, true, panel.wires.slice(at + 1))
    stage.hold(matters ? 0.4 : 0.1)
  }
  stage.away()
  stage.read()
  // Taken with the wiring complete and no device operated yet; the fourth part asks this look
  // which terminals are live.
  const wired = await look()
  stage.view = whole
  stage.hold(0.8)

  // 3. The proof.
  let owed = 0
  /** A finger on a device, for as long as it takes to see what the device does meanwhile. */
  const operate = async (name: string, verb: 'tap' | 'press' | 'release') => {
    const began = stage.passed
    // A tap goes through both halves, a press leaves the finger down and a release only lifts it.
    // That is how one button can be held over several deeds.
    if (verb !== 'release') {
      stage.reach(device(name), 0.6)
      const before = (await look()).state(name)
      await stage.down()
      await stage.pass(100)
      // If the device has changed within 100 ms, its movement is filmed with the finger still on
      // it. Otherwise one picture will do, and what follows is filmed after the finger has lifted.
      if (verb === 'tap' && (await look()).state(name) !== before) {
        await stage.watch()
        stage.hold(0.4)
      } else if (verb === 'tap') {
        await stage.look()
        stage.hold(0.15)
      }
    }
    if (verb !== 'press') {
      await stage.up()
      stage.away()
    }
    await stage.watch()
    // What passed beyond the settling time already counts towards a wait that follows, since the
    // page's timers ran on during the filming.
    owed = stage.passed - began - SETTLED_MS
  }
  const act = async (steps: readonly ProofStep[], captions: readonly string[], powerOn = SAY.powerOn) => {
    stage.glow = undefined
    for (const [at, step] of steps.entries()) {
      const deeds = deedsOf(step[0])
      // A caption speaks neither of waiting nor of the supply, which comes first.
      const spokenOf = deeds.findIndex(({ device, seconds }) => !seconds && (device !== 'QF' || deeds.length === 1))
      // A step without a caption keeps the one on show, and saying that again changes nothing.
      const caption = captions[at] ?? stage.caption
      for (const [count, { verb, device: name, seconds }] of deeds.entries()) {
        if (seconds) {
          // With 1200 ms owed, a wait of 5 s leaves 3800 ms. Of these 3700 are hurried through,
          // and the last 100 are left to `watch`, which films the end of the delay at its true
          // pace, for at least 12 frames.
          const ms = Math.max(0, 1000 * seconds - owed)
          stage.read()
          await stage.hurry(Math.max(0, ms - 100))
          // When the step has no deed of its own to speak of, its caption comes at the wait.
          if (spokenOf < 0) stage.say(caption)
          await stage.watch(12)
          owed = 0
          continue
        }
        if (count === spokenOf) stage.say(caption)
        else if (name === 'QF') stage.say(powerOn)
        await operate(name, verb)
      }
      const now = await look()
      // The expected text is split into entries of a name and a state, and the actual states are
      // put in the same form and order. Devices that the step doesn't list aren't compared.
      const shown = expected([step])[0]!.split(', ')
      const states = shown.map((state) => state.split(' ')[0]!).map((name) => `${name} ${now.state(name)}`)
      if (states.join() !== shown.join()) throw new Error(`${key}: after "${step[0]}" ${states}, not ${shown}`)
      stage.hold(0.5)
    }
    stage.read()
    // A button still held after the last step is let go here, or its touch would be carried into
    // the next part.
    if (!stage.isDown) return
    await stage.up()
    stage.away()
    await stage.watch()
  }
  await act(proof, film.proof)

  // 4. The mistake. Nobody touches a wire of a live panel.
  const [right, wrong, consequence] = mistake
  // One live end among the four of the two wires is enough. Opening QF then doesn't make the work
  // dead, so the captions speak of the main supply instead.
  const isBeforeQf = `${right} ${wrong}`.split(' ').some(wired.isLive)
  const putBack = async (name: string) => {
    for (let taps = 0; (await look()).state(name) !== atFirst.state(name); taps++) {
      // Five taps are allowed, for a device that passes through several positions before it's back
      // at its first one.
      if (taps > 4) throw new Error(`${key}: ${name} can't be put back`)
      await operate(name, 'tap')
    }
  }
  const switchOff = async () => {
    stage.view = whole
    // This is asked before anything is tapped: if QF is already in its first position, the caption
    // says so and `putBack` does nothing.
    const isOff = (await look()).state('QF') === atFirst.state('QF')
    stage.say(isBeforeQf ? SAY.beforeQf : isOff ? SAY.isOff : SAY.beforeChange)
    await putBack('QF')
    stage.read()
  }
  const check = async (caption: string, says: (findings: string) => boolean) => {
    stage.view = { x: 0, y: PAGE.height - SHOWN_HEIGHT, width: PAGE_WIDTH, height: SHOWN_HEIGHT }
    stage.glow = undefined
    stage.say(caption)
    const place = (await page.getByRole('button', { name: '校验', exact: true }).boundingBox())!
    await stage.tap({ x: place.x + place.width / 2, y: place.y + place.height / 2 }, 0.7)
    const findings = page.locator('.findings')
    await findings.waitFor()
    await stage.pass(400)
    await stage.look()
    const said = await findings.innerText()
    if (!says(said)) throw new Error(`${key}: 校验 says ${said}`)
    stage.away()
  }
  const close = async () => {
    // Closed by a plain click and without showing frames, so the film goes straight from the
    // findings to the whole panel.
    await page.getByRole('button', { name: '收起', exact: true }).click()
    await stage.pass(400)
    await page.locator('.findings').waitFor({ state: 'hidden' })
    await stage.look()
    stage.view = whole
  }
  await switchOff()
  // Looked at after QF is off, so that a device which falls back with the supply isn't taken for
  // one to be reset by hand.
  const now = await look()
  const operated = [...proof, ...consequence].flatMap(([deeds]) => deedsOf(deeds).map(({ device }) => device))
  const moved = Object.keys(panel.devices).filter(
    (name) => operated.includes(name) && now.state(name) !== atFirst.state(name),
  )
  if (moved.length > 0) stage.say(`${moved.join('、')} 恢复原位`)
  for (const name of moved) await putBack(name)
  stage.say(`常见错误：${film.mistake[0]}`)
  await join(right, 1, false)
  await join(wrong, 1.6)
  stage.away()
  stage.read()
  stage.view = whole
  await act(consequence, [film.mistake[1]], isBeforeQf ? SAY.allOn : SAY.powerOn)
  // Does nothing if `act` has already said it.
  stage.say(film.mistake[1])
  stage.hold(1.5)
  // "KM1.13 KM2.A1" gives KM1 and KM2; an end without a point stays as it is.
  const names = wrong.split(' ').map((end) => end.split('.')[0]!)
  // One line has to name both devices of the wrong wire, and the word for the error may stand in
  // that line or in the one above it, as a heading does.
  await check(SAY.check, (said) =>
    said
      .split('\n')
      .some(
        (line, at, lines) =>
          /接错|多接|错接/.test(`${lines[at - 1]}${line}`) && names.every((name) => line.includes(name)),
      ),
  )
  stage.hold(1.5)
  stage.read()
  await close()
  await switchOff()
  stage.say(SAY.putRight)
  await join(wrong, 1, false)
  await join(right, 1.4)
  stage.away()
  await check(SAY.checkAgain, (said) => said.includes('接线正确'))
  stage.say(SAY.right)
  stage.hold(2)
  return shortened([...shots, { ...stage.shots[0]!, cut: true }, ...stage.shots.slice(1)])
}

/** Wires leave the panel as it is fitted to the page, to run around what stands at its edges. */
async function makeRoom(page: Page) {
  // The wheel acts on what lies under the mouse, so the mouse goes to the middle of the panel
  // first. Control is held just for the wheel, or it would change later input too.
  const { x, y, width, height } = (await page.locator('.render-host').boundingBox())!
  await page.mouse.move(x + width / 2, y + height / 2)
  await page.keyboard.down('Control')
  await page.mouse.wheel(0, 90)
  await page.keyboard.up('Control')
}

/** "QF.2 KM.1/L1" as "QF KM"; the three phases are one supply. */
const devicesOf = (wire: string) => wire.replace(/\.\S+/g, '').replace(/^L\d/, 'L')

/** Nobody watches longer: what stands still is shown for a shorter time. */
const MOST_FRAMES = 98 * FRAMES_PER_SECOND

/**
 * Takes the excess from the still shots in equal proportion; moving shots and stills of up to four
 * frames keep their length. A film of 110 s with 60 s of stills is 12 s over, so the pace is 1 -
 * 12 / 60 = 0.8 and a still of 2 s becomes 1.6 s. If nothing is over, the pace is 1.
 */
function shortened(shots: readonly Shot[]): Shot[] {
  const count = (some: readonly Shot[]) => some.reduce((sum, { frames }) => sum + frames, 0)
  const isStill = ({ pictures, frames }: Shot) => pictures.length === 1 && frames > 4
  const over = Math.max(0, count(shots) - MOST_FRAMES)
  const pace = 1 - over / count(shots.filter(isStill))
  return shots.map((shot) => (isStill(shot) ? { ...shot, frames: Math.round(shot.frames * pace) } : shot))
}
