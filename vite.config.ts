import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { browserWorkers } from './scripts/browser-workers.ts'
import { OLDEST_BROWSERS } from './scripts/bundle-worker.ts'
import { iconFont } from './scripts/icon-font.ts'
import { legalPages } from './scripts/legal-pages.ts'
import { pathWorker } from './scripts/path-worker.ts'
import { serviceWorker } from './scripts/service-worker.ts'

/** Small things. The lists of works look at the editors' drafts, and need no more of those. */
const SHARED =
  /\/src\/(common\/(?!json-compressor)|kit|records|clock|pages\/editing\/works\/(opened-drafts|draft-shelf|holds))|\/vant\//

export default defineConfig({
  plugins: [vue(), pathWorker(), legalPages(), iconFont(), serviceWorker()],
  // Pictures and sounds drawn by art/; copied beside the app as they are.
  publicDir: 'build/public',
  build: {
    outDir: 'dist/app',
    emptyOutDir: true,
    // The texts that the licences of what is shipped ask for.
    license: { fileName: 'licences.md' },
    target: OLDEST_BROWSERS,
    chunkSizeWarningLimit: 900,
    // What every start needs comes as one file, what many pages need as another, and what every editor needs as a third: a
    // slow phone spends longer on each file than on its content.
    rolldownOptions: {
      // On a slow machine it would tell how long each plugin took.
      checks: { bundlerTimings: false },
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'] },
            { name: 'shared', test: SHARED, minShareCount: 4 },
            { name: 'editing', test: /\/src\/(pages\/editing|view\/(bridge|frame|canvas))\//, minShareCount: 3 },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
  test: {
    reporters: ['default', './tests/summary-reporter.ts'],
    // A busy machine is slow, not wrong.
    testTimeout: 240_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 60_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,art,kernel}/**/*.test.ts'],
          environment: 'node',
          // Compiles the PLC kernel when its sources have changed, so that tests run without a build.
          globalSetup: ['./kernel/build.ts', './src/server/database/empty-database.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          globalSetup: ['./scripts/browser-tests.mjs', './src/server/database/empty-database.ts'],
          maxWorkers: browserWorkers(),
          // On a busy machine the longest stories take minutes.
          testTimeout: 600_000,
          // vitest wants a group of its own for projects with another number of workers.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
