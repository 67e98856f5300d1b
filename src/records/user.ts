import { type Input, Refusal, text } from './parse.ts'

export type AccountStatus = 'active' | 'pending_deletion' | 'deleting' | 'deleted' | 'unknown'

/** A user as the cloud tells the app about them. */
export interface UserRecord {
  _id: string
  userName: string
  avatar: string
  phoneNumber: string
  accountStatus: AccountStatus
  isBlock: 0 | 1
  channel_code: string
}

export const MAX_NAME = 30

/** The fields of their profile that people may change themselves, one or both. */
export function parseProfile(input: Input): { userName?: string; avatar?: string } {
  const profile = {
    ...('userName' in input && { userName: text(input, 'userName', { label: '昵称', min: 1, max: MAX_NAME }) }),
    ...('avatar' in input && { avatar: text(input, 'avatar', { label: '头像', min: 1, max: 200 }) }),
  }
  if (!Object.keys(profile).length) throw new Refusal('没有可修改的内容')
  return profile
}

/** A name that came from another service, cut to what fits; empty when there is none. */
export const fittingName = (name: unknown) =>
  typeof name === 'string' ? [...name.replaceAll('\0', '').trim()].slice(0, MAX_NAME).join('') : ''

/** A mobile number of mainland China. */
export function parsePhoneNumber(input: Input): string {
  const phoneNumber = text(input, 'phoneNumber', { label: '手机号', max: 20 })
  if (!/^1\d{10}$/.test(phoneNumber)) throw new Refusal('请输入正确的手机号', 'PHONE_INVALID')
  return phoneNumber
}
