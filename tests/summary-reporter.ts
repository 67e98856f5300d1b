import type { Reporter, TestModule } from 'vitest/node'

/** Ends every run with one plain line that people and machines read alike. */
export default class SummaryReporter implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], unhandled: readonly unknown[]) {
    const count = { passed: 0, failed: 0, skipped: 0, pending: 0 }
    for (const module of modules) {
      if (module.errors().length > 0) count.failed++
      for (const test of module.children.allTests()) count[test.result().state]++
    }
    const skipped = count.skipped + count.pending
    const line = `${count.passed} passed, ${count.failed + unhandled.length} failed${skipped ? `, ${skipped} skipped` : ''}`
    // After the other reporters have had their say.
    process.once('exit', () => console.log(line))
  }
}
