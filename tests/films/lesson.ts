import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { JsonCompressor } from '#common/json-compressor.ts'
import type { ExerciseSource, ProofStep } from '#content/exercises/exercise.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { deedsOf, expected, SETTLED_MS } from '#content/testing/play.ts'
import { exerciseHandoffKey } from '#records/hand-overs.ts'
import type { Point } from '#view/canvas/index.ts'
import { text as written } from '../../art/engine/text.ts'
import { startAt } from '../browser.ts'
import { panelOn } from '../panel-on-page.ts'
import { leaveStored } from '../storage.ts'
import { type Box, FRAMES_PER_SECOND, PAGE_WIDTH, PICTURE, type Shot } from './cutter.ts'
import { Stage } from './stage.ts'

const SHOWN_HEIGHT = (PAGE_WIDTH * PICTURE.height) / PICTURE.width
/** Of the editor's bars above and below its panel: with them the panel is as large as the film's picture. */
const BARS = 101
export const PAGE = { width: PAGE_WIDTH, height: Math.round(SHOWN_HEIGHT) + BARS }

/** px of the film, which is as broad as a phone, to a unit of the panel: markings are read from 1 on. */
const CLOSE = { least: 1.02, most: 1.45 }
/** Around terminals, for their markings and the names of their devices. */
const AROUND = 46

const SAFE_FIRST = '改线前先断开 QF，并验电'

/** Solves an exercise on its page as a teacher does. It throws when the film wouldn't be true. */
export async function giveLesson(page: Page, url: string, source: ExerciseSource): Promise<Shot[]> {
  const { key, title, panel, proof, mistake, film } = source
  const exercise = EXERCISES.find((made) => made.key === key)!
  const conf = JsonCompressor.decompress(exercise.config)
  await page.goto(`${url}/#/pages/index/index`)
  await page.clock.install()
  const { schematicUrl, imgUrl: linkUrl } = exercise
  await leaveStored(page, exerciseHandoffKey, { title, conf, schematicUrl, linkUrl })
  await startAt(page, `${url}/#/pages/editor/index?id=&sceneType=4&practiceMode=1`)
  await page.locator('.editor__wait').waitFor({ state: 'detached' })
  const stage = await Stage.open(page)
  const look = await panelOn(page)
  const atFirst = await look()
  const { terminal, device, scale, corners } = atFirst

  const closeTo = (places: Point[], most: number): Box => {
    const [xs, ys] = [places.map(({ x }) => x), places.map(({ y }) => y)]
    const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
    const room = 2 * AROUND * scale
    const fits = Math.min(PAGE_WIDTH / (right - left + room), SHOWN_HEIGHT / (bottom - top + room))
    const zoom = Math.max(1, Math.min(fits, most / scale))
    const [width, height] = [PAGE_WIDTH / zoom, SHOWN_HEIGHT / zoom]
    const within = (at: number, size: number, from: number, room: number) =>
      Math.max(from, Math.min(at - size / 2, from + room - size))
    return {
      x: within((left + right) / 2, width, 0, PAGE_WIDTH),
      y: within((top + bottom) / 2, height, PAGE.height - BARS - SHOWN_HEIGHT + 44, SHOWN_HEIGHT),
      width,
      height,
    }
  }
  const closeness = (view: Box) => (PAGE_WIDTH / view.width) * scale
  const holds = (view: Box, { x, y }: Point) => {
    const edge = (AROUND * scale) / 2
    return x > view.x + edge && x < view.x + view.width - edge && y > view.y + edge && y < view.y + view.height - edge
  }
  /** Where the first of these wires is joined. The view moves only if it must, and then to a place for many of them. */
  const viewsOf = (wires: readonly string[]): Box[] => {
    const [ends = [], ...later] = wires.map((wire) => wire.split(' ').map(terminal))
    const now = stage.view
    if (closeness(now) >= CLOSE.least && ends.every((end) => holds(now, end))) return ends.map(() => now)
    const isClose = (places: Point[]) => closeness(closeTo(places, CLOSE.most)) >= CLOSE.least
    if (!isClose(ends)) return ends.map((end) => closeTo([end], CLOSE.least))
    const together = [...ends]
    for (const more of later) {
      if (!isClose([...together, ...more])) break
      together.push(...more)
    }
    return ends.map(() => closeTo(together, CLOSE.least))
  }
  const whole = closeTo(corners, CLOSE.most)

  /** Joins two terminals, or takes the wire between them away. */
  const join = async (wire: string, seconds: number, there = true, later: readonly string[] = []) => {
    const ends = wire.split(' ').map(terminal)
    const views = viewsOf([wire, ...later])
    for (const [at, end] of ends.entries()) {
      const far = stage.view !== views[at]
      stage.view = views[at]!
      await stage.tap(end, far ? Math.max(0.55, seconds / 2) : seconds / 2, at === 0 && seconds > 1)
    }
    if ((await look()).hasWire(wire) !== there)
      throw new Error(`${key}: the wire ${wire} is ${there ? 'missing' : 'still there'}`)
    await stage.pass(50)
    await stage.look()
  }

  // 1. The task.
  const task = await taskCard(title, `dist/app${schematicUrl}`)
  const card: Box = { x: 0, y: 0, width: PAGE_WIDTH, height: SHOWN_HEIGHT }
  const readable = 2 + 0.14 * source.desc.length
  const shots: Shot[] = [
    { pictures: [task], frames: Math.round(20 * Math.max(4, readable)), caption: source.desc, view: card },
  ]

  // 2. The wiring. What a stage begins with is shown slowly, its like quickly.
  stage.view = whole
  stage.caption = film.wiring[panel.wires[0]!]!
  stage.hold(1)
  stage.caption = ''
  const quick = panel.wires.length > 30 ? 0.6 : 0.8
  for (const [at, wire] of panel.wires.entries()) {
    const caption = film.wiring[wire]
    if (caption) stage.say(caption)
    await join(wire, caption ? 1.6 : quick, true, panel.wires.slice(at + 1))
    stage.hold(caption ? 0.4 : 0.1)
  }
  stage.away()
  stage.read()
  stage.view = whole
  stage.hold(0.8)

  // 3. The proof.
  const touched = [
    ...new Set([...proof, ...mistake[2]].flatMap(([deeds]) => deedsOf(deeds)).map((deed) => deed.device)),
  ].filter((name) => name in panel.devices)
  let owed = 0
  const act = async (steps: readonly ProofStep[], captions: readonly string[]) => {
    for (const [at, step] of steps.entries()) {
      if (captions[at]) stage.say(captions[at])
      for (const { verb, device: name, seconds } of deedsOf(step[0])) {
        if (seconds) {
          stage.away()
          stage.hold(0.6)
          const ms = Math.max(0, 1000 * seconds - owed)
          await stage.pass(Math.max(0, ms - 800))
          await stage.watch(16)
          owed = 0
          continue
        }
        if (verb !== 'release') stage.reach(device(name), 0.6)
        const began = stage.passed
        if (verb !== 'release') await stage.down()
        if (verb !== 'press') {
          await stage.pass(100)
          if (verb === 'tap') await stage.look()
          stage.hold(0.15)
          await stage.up()
        }
        await stage.watch()
        owed = stage.passed - began - SETTLED_MS
      }
      const now = await look()
      const shown = expected([step])[0]!.split(', ')
      const states = shown.map((state) => state.split(' ')[0]!).map((name) => `${name} ${now.state(name)}`)
      if (states.join() !== shown.join()) throw new Error(`${key}: after "${step[0]}" ${states}, not ${shown}`)
      stage.hold(0.5)
    }
    stage.read()
    if (!stage.isDown) return
    await stage.up()
    await stage.watch()
  }
  await act(proof, film.proof)

  // 4. The mistake. Nobody touches a wire of a live panel.
  const layDown = async () => {
    stage.view = whole
    stage.say(SAFE_FIRST)
    for (const name of ['QF', ...touched.filter((other) => other !== 'QF')]) {
      for (let taps = 0; (await look()).state(name) !== atFirst.state(name); taps++) {
        if (taps > 4) throw new Error(`${key}: ${name} can't be laid down`)
        await stage.tap(device(name), 0.5)
        await stage.watch()
      }
    }
    stage.away()
    stage.read()
  }
  const check = async (caption: string, says: (findings: string) => boolean) => {
    stage.view = { x: 0, y: PAGE.height - SHOWN_HEIGHT, width: PAGE_WIDTH, height: SHOWN_HEIGHT }
    const place = (await page.getByRole('button', { name: '校验', exact: true }).boundingBox())!
    await stage.tap({ x: place.x + place.width / 2, y: place.y + place.height / 2 }, 0.7)
    const findings = page.locator('.findings')
    await findings.waitFor()
    await stage.pass(400)
    await stage.look()
    const said = await findings.innerText()
    if (!says(said)) throw new Error(`${key}: 校验 says ${said}`)
    stage.away()
    stage.say(caption)
    stage.read()
  }
  const close = async () => {
    await page.getByRole('button', { name: '收起', exact: true }).click()
    await stage.pass(400)
    await page.locator('.findings').waitFor({ state: 'hidden' })
    await stage.look()
    stage.view = whole
  }
  const [right, wrong, consequence] = mistake
  await layDown()
  stage.say(`常见错误：${film.mistake[0]}`)
  await join(right, 1, false)
  await join(wrong, 1.6)
  stage.away()
  stage.read()
  stage.view = whole
  stage.say(film.mistake[1])
  await act(consequence, [])
  const names = wrong.split(' ').map((end) => end.split('.')[0]!)
  await check('点“校验”：它指出接错的是哪一根', (said) =>
    said
      .split('\n')
      .some(
        (line, at, lines) =>
          /接错|多接|错接/.test(`${lines[at - 1]}${line}`) && names.every((name) => line.includes(name)),
      ),
  )
  await close()
  await layDown()
  stage.say('把这根线改回来')
  await join(wrong, 1, false)
  await join(right, 1.4)
  stage.away()
  stage.read()
  await check('接线正确', (said) => said.includes('接线正确'))
  stage.hold(1)
  return shortened([...shots, { ...stage.shots[0]!, cut: true }, ...stage.shots.slice(1)])
}

/** Nobody watches longer: what stands still is shown for a shorter time. */
const MOST_FRAMES = 98 * FRAMES_PER_SECOND

function shortened(shots: readonly Shot[]): Shot[] {
  const count = (some: readonly Shot[]) => some.reduce((sum, { frames }) => sum + frames, 0)
  const isStill = ({ pictures, frames }: Shot) => pictures.length === 1 && frames > 4
  const over = Math.max(0, count(shots) - MOST_FRAMES)
  const pace = 1 - over / count(shots.filter(isStill))
  return shots.map((shot) => (isStill(shot) ? { ...shot, frames: Math.round(shot.frames * pace) } : shot))
}

/** The exercise's schematic under its name. */
async function taskCard(title: string, schematic: string): Promise<Buffer> {
  const [width, height, head, edge] = [PICTURE.width, PICTURE.height, 130, 30]
  const drawing = await sharp(schematic)
    .resize(width - 2 * edge, height - head - edge, { fit: 'inside', kernel: 'lanczos3' })
    .toBuffer({ resolveWithObject: true })
  const name = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${head}">${written(title, width / 2, head / 2 + 6, { size: 50, fill: '#12305c' })}</svg>`
  const { width: across, height: down } = drawing.info
  const top = head + Math.round((height - head - edge - down) / 2)
  return sharp({ create: { width, height, channels: 3, background: '#fff' } })
    .composite([
      { input: Buffer.from(name), left: 0, top: 0 },
      { input: drawing.data, left: Math.round((width - across) / 2), top },
    ])
    .jpeg({ quality: 95 })
    .toBuffer()
}
