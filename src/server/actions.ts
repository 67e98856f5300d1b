import type { Answered, CloudAction, CloudFunction } from '#records/cloud-calls.ts'
import { type Input, Refusal } from '#records/parse.ts'
import { callingUser } from './accounts/sessions.ts'
import type { User } from './accounts/users.ts'
import type { Call } from './cloud.ts'

/** One action of a cloud function: what it was sent, and what it answers. Writes answer something, never nothing. */
export type Action<Result = unknown> = (data: Input, call: Call) => Promise<Result | Answer<Result>>
/** All actions of a cloud function, as the app asks for them. */
export type Actions<Name extends CloudFunction> = { [Type in CloudAction<Name>]: Action<Answered<Name, Type>> }

/** An answer with words for the user, who otherwise reads the app's own. */
export class Answer<Result> {
  data: Result
  message: string
  constructor(message: string, data: Result) {
    this.message = message
    this.data = data
  }
}

type UserAction<Result> = (data: Input, call: Call & { user: User }) => Promise<Result | Answer<Result>>

/** For whoever is signed in, whatever state their account is in. */
export const signedIn =
  <Result>(action: UserAction<Result>): Action<Result> =>
  async (data, call) =>
    action(data, { ...call, user: await callingUser(call, data) })

/** For everyone; `user` is whoever is signed in, if anybody is, and `signedOut` says why nobody is any more. */
export const anyone =
  <Result>(
    action: (data: Input, call: Call & { user?: User; signedOut?: Refusal }) => Promise<Result>,
  ): Action<Result> =>
  async (data, call) => {
    const caller = await callingUser(call, data).catch((error) => {
      if (error instanceof Refusal) return error
      throw error
    })
    return action(data, { ...call, ...(caller instanceof Refusal ? { signedOut: caller } : { user: caller }) })
  }

/** For accounts in good standing: everything that creates or changes something. */
export const active = <Result>(action: UserAction<Result>): Action<Result> =>
  signedIn(async (data, call) => {
    requireActive(call.user)
    return action(data, call)
  })

const CLOSED = {
  pending_deletion: '账户正在注销中，暂时不能进行此操作',
  deleting: '账户正在注销中，暂时不能进行此操作',
  deleted: '账户已注销',
}

export function requireActive({ isBlocked, accountStatus }: User) {
  if (isBlocked) throw new Refusal('用户已被封禁', 'LOGIN_BLOCKED')
  if (accountStatus !== 'active') throw new Refusal(CLOSED[accountStatus], 'ACCOUNT_NOT_ACTIVE')
}
