import { expect, test, vi } from 'vitest'
import { relaunch } from '#kit/pages.ts'
import { NetworkRecovery } from './network-recovery.ts'

let report: (online: boolean) => void = () => {}
let platform = 'ios'
vi.mock('#kit/device.ts', () => ({
  platform: () => platform,
  onNetworkChange(listener: typeof report) {
    report = listener
    return () => {
      report = () => {}
    }
  },
}))
vi.mock('#kit/pages.ts', () => ({ relaunch: vi.fn(() => true) }))

test('an iPhone whose network comes late starts the home page over, once for each return', () => {
  new NetworkRecovery().listen()
  report(true)
  expect(relaunch).toHaveBeenCalledTimes(1)

  // The page that the relaunch opened: its first report is no news, a network that was lost and found is.
  const next = new NetworkRecovery()
  next.listen()
  report(true)
  expect(relaunch).toHaveBeenCalledTimes(1)
  report(false)
  vi.mocked(relaunch).mockReturnValueOnce(false)
  vi.spyOn(console, 'error').mockReturnValueOnce()
  report(true)
  expect(relaunch).toHaveBeenCalledTimes(2)
  // It failed, so the page listens on.
  report(true)
  expect(relaunch).toHaveBeenCalledTimes(3)

  platform = 'android'
  new NetworkRecovery().listen()
  report(true)
  expect(relaunch).toHaveBeenCalledTimes(3)
})
