// Builds what the two commands run: kernel and pictures first (the app carries them), then app and server side by side.
import { renameSync } from 'node:fs'
import { readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { build, runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const entry = (file) => `${root}${file}`

/** What the app carries but nobody commits: the compiled PLC kernel, the pictures and the sounds. */
export async function generate() {
  for (const file of ['kernel/build.ts', 'art/build.ts']) {
    const { module } = await runnerImport(entry(file), { root, logLevel: 'warn' })
    await module.default()
  }
}

export const buildServer = (folder = entry('dist')) =>
  build({
    root,
    logLevel: 'warn',
    build: {
      ssr: true,
      outDir: join(folder, 'server'),
      license: false,
      rolldownOptions: {
        input: {
          main: entry('src/server/main.ts'),
          'text-thread': entry('src/server/texts/thread.ts'),
          'database-thread': entry('src/server/database/embedded-thread.ts'),
        },
        // All in one folder, where the server looks for its threads.
        output: { chunkFileNames: '[name]-[hash].js', codeSplitting: true },
      },
    },
    publicDir: false,
  })

/** Scripts, styles and texts get packed copies beside them; the server sends the one that a browser takes. */
async function packTexts(folder) {
  const files = await readdir(folder, { recursive: true })
  const pack = async (file) => {
    const content = await readFile(file)
    const params = { [constants.BROTLI_PARAM_QUALITY]: 11 }
    await writeFile(`${file}.br`, await promisify(brotliCompress)(content, { params }))
    await writeFile(`${file}.gz`, await promisify(gzip)(content, { level: 9 }))
  }
  const texts = files.filter((name) => /\.(js|css|html|json|svg|webmanifest)$/.test(name))
  await Promise.all(texts.map((name) => pack(join(folder, name))))
}

/** A build that was broken off leaves its folder behind. */
async function clearUnfinished() {
  const hourAgo = Date.now() - 3_600_000
  const folders = (await readdir(entry('build'))).filter((name) => name.startsWith('dist-'))
  for (const folder of folders.map((name) => entry(`build/${name}`))) {
    // Another build may just have ended.
    const found = await stat(folder).catch(() => undefined)
    if (found && found.mtimeMs < hourAgo) await rm(folder, { recursive: true, force: true })
  }
}

/**
 * App and server, put into this folder when they are whole: a server may be showing people what lies there. `started` is
 * from when their sources are.
 */
export async function buildInto(place, started = Date.now()) {
  await clearUnfinished()
  // Generating leaves "development" here, and the app would be built with all of Vue's warnings.
  process.env.NODE_ENV = 'production'
  const [made, last] = ['new', 'old'].map((name) => entry(`build/dist-${process.pid}-${name}`))
  const app = { outDir: join(made, 'app'), emptyOutDir: true }
  await Promise.all([build({ root, logLevel: 'warn', build: app }), buildServer(made)])
  await packTexts(app.outDir)
  // What changed during the build may not be in it.
  await utimes(made, started / 1000, started / 1000)
  // Not awaited: between the two a running server has no page, and that may last microseconds only.
  try {
    renameSync(place, last)
  } catch {
    // The first build finds nothing there.
  }
  renameSync(made, place)
  await rm(last, { recursive: true, force: true })
}

export async function buildAll() {
  const started = Date.now()
  const environment = process.env.NODE_ENV
  await generate()
  await buildInto(entry('dist'), started)
  if (environment === undefined) delete process.env.NODE_ENV
  else process.env.NODE_ENV = environment
  console.log(`Built in ${((Date.now() - started) / 1000).toFixed(1)} s`)
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAll()
