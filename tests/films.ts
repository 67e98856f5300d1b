// Films the solution of exercises and the home page's guide, in the app itself. `node scripts/films.mjs` runs it.
import { mkdir, rename, stat, writeFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import type { Page } from 'playwright-core'
import type { Sharp } from 'sharp'
import { EXERCISES } from '#content/exercises/index.ts'
import { EXERCISE_SOURCES } from '#content/exercises/sources.ts'
import { fingerprintOf } from '#content/testing/film-shows.ts'
import { openBrowser, PHONE } from './browser.ts'
import { cutFilm, FRAMES_PER_SECOND, type Shot } from './films/cutter.ts'
import { GUIDE_PAGE, giveGuide } from './films/guide.ts'
import { giveLesson, PAGE } from './films/lesson.ts'
import { startApp } from './server.ts'
import { wantedOf } from './written-scenes.ts'

const FOLDER = 'src/content/exercises/films'
/** Of a film that isn't done, and of what went wrong. */
const WORKSHOP = 'build/films'
/** Bytes. Where many wires cross, a film is drawn a little coarser. */
const MOST_A_MINUTE = 1_150_000
/**
 * Films made side by side: WORKERS if it is a number other than 0, else half of what the machine
 * can run in parallel, but at least one. Of 7, that makes 3.
 */
const AT_ONCE = Number(process.env.WORKERS) || Math.max(1, Math.floor(availableParallelism() / 2))

interface Film {
  key: string
  title: string
  file: string
  viewport: { width: number; height: number }
  play(page: Page, url: string): Promise<Shot[]>
  /** What lies beside the film. */
  accompany?(poster: Sharp): Promise<unknown>
}

const guide: Film = {
  key: 'guide',
  title: '三步点亮一盏灯',
  file: 'src/pages/index/guide.mp4',
  viewport: GUIDE_PAGE,
  play: giveGuide,
}
const lessons = EXERCISE_SOURCES.map((source): Film => {
  const { key, title } = source
  return {
    key,
    title,
    file: `${FOLDER}/${key}.mp4`,
    viewport: PAGE,
    play: (page, url) => giveLesson(page, url, source),
    // Runs once the film has its final size. The fingerprint is taken from the source and the made
    // exercise, and kept beside the film to tell what it shows.
    async accompany(poster) {
      await poster.resize({ width: 480 }).webp({ quality: 60, effort: 6 }).toFile(`${FOLDER}/${key}.webp`)
      const shows = fingerprintOf(source, EXERCISES.find((made) => made.key === key)!)
      await writeFile(`${FOLDER}/${key}.json`, `${JSON.stringify({ shows }, null, 2)}\n`)
    },
  }
})

/**
 * A copy that serves as the queue: the workers empty it.
 */
const wanted = [...wantedOf([...lessons, guide])]
for (const folder of [FOLDER, WORKSHOP]) await mkdir(folder, { recursive: true })
const app = await startApp()
const failed: string[] = []

/**
 * Takes films from the shared queue until it is empty. Nothing is awaited between looking and
 * taking, so no two workers get the same film.
 */
async function work() {
  // Each has its own: one browser draws all its pages in one thread.
  const browser = await openBrowser('--disable-gpu', '--disable-software-rasterizer')
  for (let film = wanted.shift(); film; film = wanted.shift()) {
    const { key, viewport } = film
    const began = Date.now()
    const context = await browser.newContext({ ...PHONE, viewport })
    const file = `${WORKSHOP}/${key}.mp4`
    try {
      const shots = await film.play(await context.newPage(), app.url)
      const taught = Date.now()
      const length = shots.reduce((sum, { frames }) => sum + frames, 0) / FRAMES_PER_SECOND
      // A higher crf makes a coarser and smaller file. A film of 90 s with 1,800,000 bytes has
      // 1,200,000 a minute, too many, so it is cut again with 33, then 35, until it fits. The
      // shots are reused; nothing is played again.
      let crf = 31
      let poster = await cutFilm(shots, file, crf)
      while (((await stat(file)).size / length) * 60 > MOST_A_MINUTE) {
        crf += 2
        poster = await cutFilm(shots, file, crf)
      }
      await film.accompany?.(poster)
      const { size } = await stat(file)
      // Moved only when all else has succeeded, so a failure leaves the earlier film in its place.
      // The size is read before, while the file is still in the workshop.
      await rename(file, film.file)
      const took = `${((taught - began) / 1000).toFixed()} + ${((Date.now() - taught) / 1000).toFixed()} s`
      console.log(`${key}: ${length.toFixed()} s, ${(size / 1e6).toFixed(2)} MB; made in ${took}`)
    } catch (error) {
      failed.push(key)
      console.error(error)
      // Shows where the page got stuck. If the picture fails too, that is ignored, so that the
      // worker goes on to its next film.
      await context
        .pages()[0]
        ?.screenshot({ path: `${WORKSHOP}/${key}.png`, timeout: 5000 })
        .catch(() => {})
    }
    await context.close()
  }
  await browser.close()
}
// No more browsers than films; the length is worked out before the first worker takes one.
await Promise.all(Array.from({ length: Math.min(AT_ONCE, wanted.length) }, work))
await app.close()
if (failed.length > 0) {
  console.error(`Not filmed: ${failed.join(', ')}`)
  process.exit(1)
}
