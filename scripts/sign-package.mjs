// Prints what the entry of a resource package in the releases file needs: node scripts/sign-package.mjs PACKAGE VERSION_CODE KEY.pem
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const [file, versionCode, key] = process.argv.slice(2)
const root = fileURLToPath(new URL('..', import.meta.url))
try {
  if (!key) throw new Error('Usage: node scripts/sign-package.mjs PACKAGE VERSION_CODE KEY.pem')
  const { module } = await runnerImport(`${root}src/server/sign-package.ts`, { root, logLevel: 'warn' })
  console.log(JSON.stringify(module.signPackage(readFileSync(file), Number(versionCode), readFileSync(key)), null, 2))
} catch (error) {
  console.error(error.message)
  process.exit(1)
}
