// Builds what the two commands run: kernel and pictures first (the app carries them), then app and server side by side.
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { build, runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const entry = (file) => `${root}${file}`

/** What the app carries but nobody commits: the compiled PLC kernel, the pictures and the sounds. */
export async function generate() {
  for (const file of ['kernel/build.ts', 'art/build.ts']) {
    if (!existsSync(entry(file))) continue
    const { module } = await runnerImport(entry(file), { root, logLevel: 'warn' })
    await module.default()
  }
}

export const buildServer = () =>
  build({
    root,
    logLevel: 'warn',
    build: { ssr: entry('src/server/main.ts'), outDir: entry('dist/server') },
    publicDir: false,
  })

export async function buildAll() {
  const started = Date.now()
  const environment = process.env.NODE_ENV
  await generate()
  // Generating leaves "development" here, and the app would be built with all of Vue's warnings.
  process.env.NODE_ENV = 'production'
  await Promise.all([build({ root, logLevel: 'warn' }), buildServer()])
  if (environment === undefined) delete process.env.NODE_ENV
  else process.env.NODE_ENV = environment
  console.log(`Built in ${((Date.now() - started) / 1000).toFixed(1)} s`)
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAll()
