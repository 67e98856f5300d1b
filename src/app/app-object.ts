import { onAppVisibility } from '#kit/device.ts'

/** What the app object needs to know of the signed-in user. */
export interface Account {
  isSignedIn(): boolean
  /** Gives false when the user could not be refreshed, or is no longer signed in. */
  refreshUser(): Promise<boolean>
  ensureAccountActive(): Promise<boolean>
}

/** The app as a whole: it starts once, and comes and goes with its window. */
export class AppObject {
  private readonly account: Account
  private refreshing: Promise<void> | null = null

  constructor(account: Account) {
    this.account = account
  }

  launch() {
    console.log('App Launch')
    onAppVisibility((visible) => (visible ? this.show() : this.hide()))
    this.show()
  }

  /** A user who comes back may have been blocked or signed out elsewhere meanwhile. */
  async show() {
    console.log('App Show')
    if (!this.account.isSignedIn()) return
    this.refreshing ??= this.refresh().finally(() => {
      this.refreshing = null
    })
    await this.refreshing.catch((error) => console.warn('APP 账户状态刷新失败:', error))
  }

  hide() {
    console.log('App Hide')
  }

  private async refresh() {
    if (await this.account.refreshUser()) await this.account.ensureAccountActive()
  }
}
