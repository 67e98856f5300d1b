/*
 * Joins the handlers of six modules into one table of actions; if two shared a name, the one
 * spread later would win.
 */
import { bindings } from '#server/accounts/bindings.ts'
import { blocks } from '#server/accounts/blocks.ts'
import { deletion } from '#server/accounts/deletion.ts'
import { profile } from '#server/accounts/profile.ts'
import { signIn } from '#server/accounts/sign-in.ts'
import type { Actions } from '#server/actions.ts'
import { reports } from '#server/works/reports.ts'

export const users: Actions<'usersV2'> = { ...signIn, ...profile, ...bindings, ...blocks, ...deletion, ...reports }
