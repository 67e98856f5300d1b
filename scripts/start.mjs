import { fileURLToPath } from 'node:url'
import { buildAll } from './build.mjs'

await buildAll()
const { run } = await import(fileURLToPath(new URL('../dist/server/main.js', import.meta.url)))
await run()
