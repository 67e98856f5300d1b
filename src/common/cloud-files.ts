/** Uploads to the cloud. A file lies there under a path of its own, made by `cloudPath`; records keep that path. */
import { isTrouble, putFile, type Reply, requestUpload, type UploadTicket } from '#kit/cloud.ts'
import { dataUrlToBlob, readFile } from '#kit/files.ts'
import { isRecord, Refusal } from '#records/parse.ts'
import { currentToken, noticeReplaced, reasonOf } from './cloud-session.ts'

export interface UploadedFile {
  fileID: string
  download_url: string
  requestId: unknown
}

/** The cloud has answered, and says why it takes no file from this user, or not this one. */
function throwRefusal(reply: Reply) {
  const reason = reasonOf(reply)
  if (reason && reply.message && !isTrouble(reply)) throw new Refusal(reply.message, reason)
}

/** For an upload that fails: what the cloud refuses it says itself; of all else the user reads these words. */
export const failWith = (words: string) => (error: unknown) => {
  throw error instanceof Refusal ? error : new Error(words, { cause: error })
}

/** Stores bytes under a cloud path. */
async function uploadToCloudStorage(
  cloudPath: string,
  content: Blob | BufferSource,
  contentType?: string,
): Promise<UploadedFile> {
  const sentToken = currentToken()
  const reply = await requestUpload(cloudPath, contentType)
  await noticeReplaced(reply, sentToken)
  throwRefusal(reply)
  const ticket = (reply.data ?? {}) as Partial<UploadTicket>
  const { url, authorization, fileId, download_url = '', cosFileId, token } = ticket
  if (!url || !authorization || !fileId) throw new Error('获取云存储上传凭证失败')
  const response = await putFile(url, content, {
    authorization,
    ...(contentType && { 'content-type': contentType }),
    ...(cosFileId ? { 'x-cos-meta-fileid': String(cosFileId) } : {}),
    ...(token ? { 'x-cos-security-token': String(token) } : {}),
  })
  if (!response.ok) {
    const body = await response.text().catch(() => '')
    throwRefusal(replyIn(body))
    throw new Error(`云存储上传失败：${response.status} ${body || '{}'}`)
  }
  return { fileID: fileId, download_url, requestId: reply.requestId }
}

/** Whatever stands before the cloud may answer in its own way. */
function replyIn(body: string): Reply {
  try {
    const reply: unknown = JSON.parse(body)
    return isRecord(reply) ? reply : {}
  } catch {
    return {}
  }
}

/** Stores a picture that the app holds: as bytes, as a data URL, or as a file that was picked or made. */
export async function uploadCloudFile(
  cloudPath: string,
  source: string | Blob,
  contentType?: string,
): Promise<UploadedFile> {
  if (!cloudPath) throw new Error('缺少云存储路径')
  if (!source) throw new Error('缺少上传文件路径')
  const content = await contentOf(source)
  return uploadToCloudStorage(cloudPath, content, contentType || content.type || undefined)
}

function contentOf(source: string | Blob): Blob | Promise<Blob> {
  if (typeof source !== 'string') return source
  return source.startsWith('data:') ? dataUrlToBlob(source) : readFile(source)
}
