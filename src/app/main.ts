import '#older-browsers.ts'
import './page-code.ts'
import '#kit/components.css'
import '#kit/theme.css'
import { createApp } from 'vue'
import { ensureAccountActive } from '#common/accounts/account-gate.ts'
import { readLogin } from '#common/accounts/login-record.ts'
import { keepSendingAnswers } from '#common/answer-book.ts'
import { requirePhoneBinding } from '#common/build-settings.ts'
import { UserStore } from '#common/user.ts'
import { configureCloud } from '#kit/cloud.ts'
import { toast } from '#kit/dialogs.ts'
import { followKeyboard } from '#kit/keyboard.ts'
import { startPages } from '#kit/pages/stack.ts'
import { dropSecondTaps } from '#kit/second-taps.ts'
import { openStorage } from '#kit/storage.ts'
import App from './App.vue'
import { AppObject } from './app-object.ts'
import { APP_NAME, ROUTES, TIMEOUTS } from './configuration.ts'
import { handleErrors } from './errors.ts'
import { startOffline } from './offline.ts'

/** A full device refuses one write after the other. */
const REMIND_MS = 60_000
let toldAt = Number.NEGATIVE_INFINITY
const storageReady = openStorage((error) => {
  console.error('The device could not store', error)
  if (Date.now() - toldAt < REMIND_MS) return
  toldAt = Date.now()
  toast('本机存储失败，内容可能未保存', { duration: 3000 })
})
configureCloud({ timeout: TIMEOUTS })
startPages({ name: APP_NAME, routes: ROUTES })
followKeyboard()
dropSecondTaps()
const app = createApp(App, { storageReady })
handleErrors(app)
// The bars are drawn at once; each page waits until the storage can answer it.
app.mount('#app')

/**
 * Not awaited by this module itself: Safari would give an empty page to whoever opens the app anywhere but on its first
 * one, since those pages' modules wait for this.
 */
async function begin() {
  await storageReady
  // Reloaded while it asked for the phone number that this build wants: that sign-in never came to its end.
  if (requirePhoneBinding && UserStore.isSignedIn() && !readLogin()?.phoneNumber) await UserStore.logout()
  new AppObject({ ...UserStore, ensureAccountActive }).launch()
  startOffline()
  keepSendingAnswers()
}
void begin()
