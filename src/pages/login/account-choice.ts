import { endOf, positive, textOf } from '#common/accounts/phone-flow.ts'
import { isRecord } from '#records/parse.ts'

/** One of several older accounts that share a phone. */
export interface Candidate {
  candidateRef: string
  userName: string
  avatar: string
}

export interface AccountChoice {
  flowId: string
  flowNonce: string
  /** By this device's clock, in milliseconds since 1970. */
  expiresAt: number
  accounts: Candidate[]
}

/** What a sign-in offers to choose from; null when it can't be chosen from. */
export function toAccountChoice(data: unknown): AccountChoice | null {
  if (!isRecord(data)) return null
  const accounts = Array.isArray(data.accounts) ? data.accounts.filter(isRecord) : []
  const expiresIn = positive(data.expiresIn)
  const choice = {
    flowId: textOf(data.flowId),
    flowNonce: textOf(data.flowNonce),
    expiresAt: endOf(expiresIn),
    accounts: accounts
      .map(({ candidateRef, userName, avatar }) => ({
        candidateRef: textOf(candidateRef),
        userName: textOf(userName) || '未命名账号',
        avatar: textOf(avatar),
      }))
      .filter(({ candidateRef }) => candidateRef),
  }
  return choice.flowId && choice.flowNonce && expiresIn && choice.accounts.length ? choice : null
}
