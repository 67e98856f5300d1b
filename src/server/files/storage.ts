/**
 * Pictures that users upload. The app asks for a ticket and then sends the bytes where the answer says:
 *
 *   POST /api/storage/ticket  Authorization: Bearer <session>, {cloudPath} → data {url, authorization, fileId, download_url}
 *   PUT <url>                 authorization: <authorization>, the bytes
 *
 * A path is written once and never again, so whoever has seen a picture may keep it for good.
 */
import type { Context } from 'hono'
import {
  type CloudFolder,
  cloudPath,
  folderOf,
  MAX_AVATAR_BYTES,
  MAX_PICTURE_BYTES,
  MAX_PICTURE_PIXELS,
  MAX_SMALL_PIXELS,
} from '#records/cloud-paths.ts'
import { type Input, Refusal, text } from '#records/parse.ts'
import { pictureSize, type Size } from '#records/picture-size.ts'
import { pictureType } from '#records/picture-type.ts'
import { clientUser } from '#server/accounts/sessions.ts'
import { requireActive } from '#server/actions.ts'
import type { Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { hash, newToken } from '#server/secrets.ts'
import { countStorage } from './quota.ts'
import { stripPlace } from './strip-place.ts'

const TICKET_MS = 10 * 60 * 1000

export async function uploadTicket(cloud: Cloud, authorization: string | undefined, input: Input) {
  const user = await clientUser(cloud, authorization)
  requireActive(user)
  const path = text(input, 'cloudPath', { label: '云存储路径', min: 1, max: 200 })
  if (!folderOf(path)) throw new Refusal('云存储路径不正确', 'PATH_INVALID')
  await countStorage(cloud.db, user.id, 0, cloud.now())
  const ticket = newToken()
  const reserved = await cloud.db.query(
    `insert into uploads (path, user_id, ticket_hash, ticket_expires_at) values ($1, $2, $3, $4)
     on conflict (path) do update set ticket_hash = excluded.ticket_hash, ticket_expires_at = excluded.ticket_expires_at
       where uploads.user_id = excluded.user_id and uploads.stored_at is null
     returning path`,
    [path, user.id, hash(ticket), new Date(cloud.now() + TICKET_MS)],
  )
  if (!reserved.length) throw new Refusal('该路径已有文件，不能覆盖', 'PATH_TAKEN')
  return {
    url: `/api/storage/files/${path}`,
    authorization: ticket,
    fileId: `cloud://${path}`,
    download_url: `/files/${path}`,
  }
}

const megabytes = (bytes: number) => `${bytes / 1024 / 1024}MB`

/** Refuses what no visitor's device should be given; else gives what is to be stored, and its size. */
function readPicture(path: string, bytes: Uint8Array): Size & { picture: Uint8Array } {
  const most = folderOf(path) === 'image-avatar' ? MAX_AVATAR_BYTES : MAX_PICTURE_BYTES
  if (bytes.length > most) throw new Refusal(`图片不能超过 ${megabytes(most)}`, 'TOO_LARGE')
  if (!pictureType(bytes)) throw new Refusal('只支持 PNG、JPEG、GIF 和 WebP 图片', 'TYPE_INVALID')
  const picture = stripPlace(bytes)
  const size = pictureSize(picture)
  if (!size) throw new Refusal('图片无法读取，请换一张', 'TYPE_INVALID')
  const mostPixels = folderOf(path)?.endsWith('-thumb') ? MAX_PICTURE_PIXELS : MAX_SMALL_PIXELS
  if (size.width * size.height > mostPixels) throw new Refusal('图片尺寸过大，请缩小后再上传', 'TOO_LARGE')
  return { picture, ...size }
}

const hasTicket = 'path = $1 and ticket_hash = $2 and ticket_expires_at > $3 and stored_at is null'

/**
 * Takes the bytes for which a ticket was given, and reads none without one. When they don't get through, the ticket is
 * good again, so a broken upload can be sent once more.
 */
export async function storeUpload(
  cloud: Cloud,
  path: string,
  ticket: string | undefined,
  read: (userId: string) => Promise<Uint8Array>,
) {
  const given = hash(ticket ?? '')
  const find = async (statement: string) => {
    const [found] = await cloud.db.query<{ userId: string }>(statement, [path, given, new Date(cloud.now())])
    if (!found) throw new Refusal('上传凭证无效或已过期，请重新上传', 'TICKET_INVALID')
    return found
  }
  const { userId } = await find(`select user_id as "userId" from uploads where ${hasTicket}`)
  const bytes = await read(userId)
  const picture = readPicture(path, bytes)
  await countStorage(cloud.db, userId, bytes.length, cloud.now())
  // Nobody else writes under this path meanwhile.
  await find(`update uploads set ticket_hash = null where ${hasTicket} returning user_id as "userId"`)
  try {
    await store(cloud, path, picture)
  } catch (error) {
    await cloud.db.query('update uploads set ticket_hash = $2 where path = $1 and stored_at is null', [path, given])
    throw error
  }
  return { fileId: `cloud://${path}` }
}

/** Keeps a picture that the cloud itself fetched for a user; gives its path. */
export async function storeAvatar(cloud: Cloud, userId: string, bytes: Uint8Array) {
  const path = cloudPath('image-avatar', 'picture.jpg')
  const picture = readPicture(path, bytes)
  const expires = new Date(cloud.now() + TICKET_MS)
  await cloud.db.query('insert into uploads (path, user_id, ticket_expires_at) values ($1, $2, $3)', [
    path,
    userId,
    expires,
  ])
  await store(cloud, path, picture)
  return path
}

async function store(cloud: Cloud, path: string, { picture, width, height }: ReturnType<typeof readPicture>) {
  await cloud.files.put(path, picture)
  await cloud.db.query(
    `update uploads set stored_at = $2, width = $3, height = $4,
       unused_since = case when path like '%-thumb/%' then $2::timestamptz end
     where path = $1`,
    [path, new Date(cloud.now()), width, height],
  )
}

/** Removes what a killed process had begun to write. */
export const clearUnfinished = ({ files, now }: Cloud) => files.clearUnfinished(now() - TICKET_MS)

/**
 * Nobody puts their name to another's picture, or to one that was never uploaded. In a transaction it can't be cleared away
 * before the end.
 */
export async function requireOwnFile(
  { query }: Queries,
  userId: string,
  path: string,
  inFolder: CloudFolder,
  mostPixels = MAX_PICTURE_PIXELS,
) {
  const found = await query(
    `select 1 from uploads where path = $1 and user_id = $2 and stored_at is not null
       and coalesce(width::int8 * height, 0) <= $3 for update`,
    [path, userId, mostPixels],
  )
  if (!found.length || folderOf(path) !== inFolder) throw new Refusal('图片无效，请重新上传', 'FILE_INVALID')
}

/** Answers with a stored picture; undefined when there is none under this path. */
export const sendUpload = async (c: Context, { files }: Pick<Cloud, 'files'>, path: string) =>
  folderOf(path) ? files.send(c, path) : undefined
