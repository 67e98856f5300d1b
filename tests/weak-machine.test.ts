/*
 * Loads the project's Vite config afresh for each value of BROWSER_WORKERS and compares the worker
 * limits that come out.
 */
import { loadConfigFromFile } from 'vite'
import { expect, test, vi } from 'vitest'
import type { ViteUserConfig } from 'vitest/config'

test('on a weak machine fewer browser tests run at once, and a number that is none is told', async () => {
  const workersWith = async (set: string) => {
    vi.stubEnv('BROWSER_WORKERS', set)
    const { config } = (await loadConfigFromFile({ command: 'serve', mode: 'test' }))!
    const projects = (config as ViteUserConfig).test!.projects!
    // Projects without a limit add nothing, so one number remains.
    return projects.flatMap((project) => (project as ViteUserConfig).test?.maxWorkers ?? [])
  }
  expect([await workersWith(''), await workersWith('1')]).toEqual([[4], [1]])
  const said = vi.spyOn(console, 'error').mockReturnValue()
  // Vitest turns process.exit into a thrown error, which rejects the load.
  await expect(workersWith('two')).rejects.toThrow('process.exit')
  expect(said.mock.calls.flat().join()).toContain('BROWSER_WORKERS is "two"')
})
