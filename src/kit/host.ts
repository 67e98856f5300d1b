/**
 * What a native app around this one lends it. In a browser there is none of it, and callers say so. The native side
 * sets `window.nativeHost` before the app's scripts run.
 */
export interface NativeHost {
  /** Signing in with the accounts of other apps. Whoever is turned down by the user rejects. */
  signIn?: { weixin?: Pick<SignInService, 'signIn'>; apple?: SignInService }
  weChat?: {
    openMiniProgram?(program: { id: string; path: string }): Promise<void>
    openServiceChat?(chat: { corpId: string; url: string }): Promise<void>
    /** Shows a video of a Channels account. */
    openChannelsActivity?(video: { finderUserName: string; feedId: string }): Promise<void>
    /** What the host's own menu shares with a friend from now on; null takes it back. */
    offerToFriends?(page: { title: string; path: string; imageUrl: string } | null): void
  }
  /** The device's menu of apps to share with. */
  openShareMenu?(menu: ShareMenu): Promise<unknown>
  /** Takes that menu away again. */
  closeShareMenu?(): void
  package?: InstalledPackage
  /** Tells whenever the user takes a picture of the screen; gives back what ends it. */
  onScreenCapture?(listener: () => void): () => void
  runtime?: NativeRuntime
}

/** What a native app tells of its system and, on iOS, lends of it: objects by the name of their class. */
export interface NativeRuntime {
  osName?: string
  newObject?(className: string): unknown
  invoke?(object: unknown, method: string, ...args: unknown[]): unknown
}

/** A link and what may be sent in its place to each of the apps in the menu. */
export interface ShareMenu {
  type: 0
  href: string
  title: string
  summary: string
  imageUrl: string
  menus: { text: string; img: string; share: Record<string, unknown> }[]
  cancelText: string
  /** Without this app the menu doesn't open. */
  needs: 'weixin'
}

/** The package that the app was installed with. Its scripts and pages may have been replaced since. */
interface InstalledPackage {
  appId?: string
  version?: string
  versionCode?: number | string
  resources?(appId: string): Promise<{ version?: string; versionCode?: number | string } | null>
  /** New scripts and pages, which run after a restart. */
  installResources?(file: Blob, options: { force: boolean }): Promise<void>
  restart?(): void
  openUrl?(url: string): void | Promise<void>
}

/** Each service answers in a form of its own. */
interface SignInService {
  signIn(): Promise<unknown>
  userInfo(): Promise<unknown>
  /** Forgets the last authorisation, so that the user is asked afresh. */
  signOut(): Promise<void>
}

export const nativeHost = (): NativeHost => (window as { nativeHost?: NativeHost }).nativeHost ?? {}
