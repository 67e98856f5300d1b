// Films the solution of exercises, in the app itself. `node scripts/films.mjs` runs it.
import { mkdir, rename, stat, writeFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { EXERCISES } from '#content/exercises/index.ts'
import { EXERCISE_SOURCES } from '#content/exercises/sources.ts'
import { fingerprintOf } from '#content/testing/film-shows.ts'
import { openBrowser, PHONE } from './browser.ts'
import { cutFilm, FRAMES_PER_SECOND } from './films/cutter.ts'
import { giveLesson, PAGE } from './films/lesson.ts'
import { startApp } from './server.ts'
import { wantedOf } from './written-scenes.ts'

const FOLDER = 'src/content/exercises/films'
/** Of a film that isn't done, and of what went wrong. */
const WORKSHOP = 'build/films'
/** Bytes. Where many wires cross, a film is drawn a little coarser. */
const MOST_A_MINUTE = 1_150_000
const AT_ONCE = Number(process.env.WORKERS) || Math.max(1, Math.floor(availableParallelism() / 2))

const wanted = [...wantedOf(EXERCISE_SOURCES)]
for (const folder of [FOLDER, WORKSHOP]) await mkdir(folder, { recursive: true })
const app = await startApp()
const failed: string[] = []

async function work() {
  // Each has its own: one browser draws all its pages in one thread.
  const browser = await openBrowser('--disable-gpu', '--disable-software-rasterizer')
  for (let source = wanted.shift(); source; source = wanted.shift()) {
    const { key } = source
    const began = Date.now()
    const context = await browser.newContext({ ...PHONE, viewport: PAGE })
    const file = `${WORKSHOP}/${key}.mp4`
    try {
      const shots = await giveLesson(await context.newPage(), app.url, source)
      const taught = Date.now()
      const length = shots.reduce((sum, { frames }) => sum + frames, 0) / FRAMES_PER_SECOND
      let crf = 31
      let poster = await cutFilm(shots, file, crf)
      while (((await stat(file)).size / length) * 60 > MOST_A_MINUTE) {
        crf += 2
        poster = await cutFilm(shots, file, crf)
      }
      await poster.resize({ width: 480 }).webp({ quality: 60, effort: 6 }).toFile(`${FOLDER}/${key}.webp`)
      const { size } = await stat(file)
      await rename(file, `${FOLDER}/${key}.mp4`)
      const shows = fingerprintOf(source, EXERCISES.find((made) => made.key === key)!)
      await writeFile(`${FOLDER}/${key}.json`, `${JSON.stringify({ shows }, null, 2)}\n`)
      const took = `${((taught - began) / 1000).toFixed()} + ${((Date.now() - taught) / 1000).toFixed()} s`
      console.log(`${key}: ${length.toFixed()} s, ${(size / 1e6).toFixed(2)} MB; made in ${took}`)
    } catch (error) {
      failed.push(key)
      console.error(error)
      await context
        .pages()[0]
        ?.screenshot({ path: `${WORKSHOP}/${key}.png`, timeout: 5000 })
        .catch(() => {})
    }
    await context.close()
  }
  await browser.close()
}
await Promise.all(Array.from({ length: Math.min(AT_ONCE, wanted.length) }, work))
await app.close()
if (failed.length > 0) {
  console.error(`Not filmed: ${failed.join(', ')}`)
  process.exit(1)
}
