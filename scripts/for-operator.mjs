import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Runs a module of the server for whoever looks after it, with the server's settings, and prints what it tells. */
export async function runForOperator(file) {
  // A relative DATA_DIR means the same as for the server.
  process.chdir(root)
  try {
    const { module } = await runnerImport(`${root}src/server/operator/${file}`, { root, logLevel: 'warn' })
    const { done, refused } = await module.default(process.argv.slice(2))
    for (const line of done) console.log(line)
    for (const line of refused) console.error(line)
    process.exitCode = refused.length ? 1 : 0
  } catch (error) {
    console.error(error.message)
    process.exitCode = 1
  }
}
