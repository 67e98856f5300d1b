/** Uploads to the cloud. A file lies there under a path of its own, made by `cloudPath`; records keep that path. */
import { putFile, requestUpload, type UploadTicket } from '#kit/cloud.ts'
import { dataUrlToBlob, readFile } from '#kit/files.ts'
import { currentToken, noticeReplaced } from './cloud-session.ts'

export interface UploadedFile {
  fileID: string
  download_url: string
  requestId: unknown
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
    throw new Error(`云存储上传失败：${response.status} ${body || '{}'}`)
  }
  return { fileID: fileId, download_url, requestId: reply.requestId }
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
