/**
 * iPhones ask whether a new app may use the network, and until the user agrees its first page finds none. So on iOS the
 * home page starts over once the network is there, and again whenever it comes back.
 */
import { onNetworkChange, platform } from '#kit/device.ts'
import { relaunch } from '#kit/pages.ts'

/** Outlives the page: the one that the relaunch opens must not relaunch itself on its own first report. */
const globalData = { __iosInitialNetworkRecoveryRelaunched: false }

export class NetworkRecovery {
  private stopListening: (() => void) | null = null
  private last: 'unknown' | 'offline' | 'online' = 'unknown'

  listen() {
    if (platform() !== 'ios') return
    this.stopListening ??= onNetworkChange((connected) => this.report(connected))
  }

  stop() {
    this.stopListening?.()
    this.stopListening = null
    this.last = 'unknown'
  }

  private report(connected: boolean) {
    const before = this.last
    this.last = connected ? 'online' : 'offline'
    if (!connected || before === 'online') return
    if (before === 'unknown' && globalData.__iosInitialNetworkRecoveryRelaunched) return
    globalData.__iosInitialNetworkRecoveryRelaunched = true
    this.stop()
    try {
      if (!relaunch('/pages/index/index')) throw new Error('There is no home page')
    } catch (error) {
      console.error('网络恢复后重新加载首页失败:', error)
      globalData.__iosInitialNetworkRecoveryRelaunched = false
      this.listen()
    }
  }
}
