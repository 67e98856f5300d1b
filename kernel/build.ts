// Compiles the PLC kernel into a module that carries it as base64, so that the app loads it the same way everywhere.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'

const path = (file: string) => fileURLToPath(new URL(file, import.meta.url))
const SOURCES = path('./assembly/')
const COMPILER = path('../node_modules/assemblyscript/bin/asc.js')
/** The web build reads it as a file, everything else from the module. */
const BINARY = path('../build/public/static/web/wasm/plc_kernel.wasm')
const MODULE = path('../src/plc-runtime/generated/kernel.js')

const OPTIONS = [
  ...['-O3', '--shrinkLevel', '1'],
  '--noAssert',
  // Nothing to import, and no trap on division or number conversion.
  ...['--use', 'abort='],
  ...['--trapMode', 'clamp'],
  // Scans make no garbage, so none is ever collected.
  ...['--runtime', 'minimal'],
]

/** A fingerprint of all that the compiled kernel depends on. */
function fingerprint(): string {
  const hash = createHash('sha256').update(OPTIONS.join(' '))
  for (const file of readdirSync(SOURCES).sort()) hash.update(file).update(readFileSync(SOURCES + file))
  return hash.digest('hex')
}

function isCurrent(mark: string): boolean {
  return existsSync(BINARY) && existsSync(MODULE) && readFileSync(MODULE, 'utf8').startsWith(`// ${mark}\n`)
}

export default function buildKernel(): void {
  const mark = fingerprint()
  if (isCurrent(mark)) return
  mkdirSync(dirname(BINARY), { recursive: true })
  execFileSync(process.execPath, [COMPILER, `${SOURCES}index.ts`, '--outFile', BINARY, ...OPTIONS], {
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  const pieces =
    readFileSync(BINARY)
      .toString('base64')
      .match(/.{1,4000}/g) ?? []
  const list = pieces.map((piece) => `  '${piece}',\n`).join('')
  writeFileSync(MODULE, `// ${mark}\nexport const EmbeddedKernelBase64 = [\n${list}]\n`)
}
