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
  }
}

/** Each service answers in a form of its own. */
interface SignInService {
  signIn(): Promise<unknown>
  userInfo(): Promise<unknown>
  /** Forgets the last authorisation, so that the user is asked afresh. */
  signOut(): Promise<void>
}

export const nativeHost = (): NativeHost => (window as { nativeHost?: NativeHost }).nativeHost ?? {}
