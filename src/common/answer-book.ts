/**
 * Changes to the book of wrong answers. What the cloud doesn't know yet stays on the device, for the account that gave the
 * answer, until there is a network.
 */
import { isTrouble } from '#kit/cloud.ts'
import { onNetworkChange } from '#kit/device.ts'
import { storage } from '#kit/storage.ts'
import { getCurrentUserId } from './accounts/login-record.ts'
import { CloudSession, isShutOut } from './cloud-session.ts'
import { ownPlace } from './own-places.ts'

/** By question: does it belong into the book? */
type Changes = Record<string, boolean>

const place = (owner: string) => ownPlace('KL_TEST_ANSWERS', owner)
const waiting = (owner: string) => (storage.get(place(owner)) ?? {}) as Changes

/** `owner` is who has the question open, whoever is signed in by now. */
export function noteAnswer(questionId: string, isWrong: boolean, owner = getCurrentUserId()) {
  storage.set(place(owner), { ...waiting(owner), [questionId]: isWrong })
  void sendAnswers()
}

let sending: Promise<void> = Promise.resolve()

/** Done when the cloud has all of them, or can't be reached. */
export function sendAnswers(): Promise<void> {
  sending = sending.then(send).catch((error) => console.warn('Answers could not be sent', error))
  return sending
}

async function send() {
  const owner = getCurrentUserId()
  if (!owner) return
  for (const [id, isWrong] of Object.entries(waiting(owner))) {
    const reply = await CloudSession.call('klTest', isWrong ? 'addErrorQuestion' : 'removeErrorQuestion', { id }, true)
    // Whoever has to sign in anew has lost nothing.
    if (!reply || isTrouble(reply) || isShutOut(reply) || owner !== getCurrentUserId()) return
    // It may have been answered anew meanwhile.
    const { [id]: now, ...others } = waiting(owner)
    if (now === isWrong) storage.set(place(owner), others)
  }
}

/** For the app's start: answers also go out when the exam isn't opened again. */
export function keepSendingAnswers() {
  void sendAnswers()
  onNetworkChange((isOnline) => isOnline && void sendAnswers())
}
