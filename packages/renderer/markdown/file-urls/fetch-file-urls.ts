import { callBackend } from '#renderer/foundation/http/call-backend'
import { getFileUrls } from '#shared/backend-api/files'
import { trustFileOrigin } from '../pictures/picture-rule'

export const FILE_URLS_PER_REQUEST = 100

export interface SignedFileUrls {
  readonly urls: ReadonlyMap<string, string>
  /** 0 when the backend gave no expiry. */
  readonly expiresAtMs: number
}

/** Asks for the signed URLs of the first 100 ids. Ids that the account does not have are missing from the result. */
export async function fetchFileUrls(
  token: string,
  fileIds: readonly string[],
  signal?: AbortSignal,
): Promise<SignedFileUrls> {
  if (fileIds.length === 0) return { urls: new Map(), expiresAtMs: 0 }
  const body = { fileIds: fileIds.slice(0, FILE_URLS_PER_REQUEST) }
  const data = await callBackend(getFileUrls, { token, body, signal, domain: 'file' })
  for (const { url } of data?.list ?? []) trustFileOrigin(url)
  return {
    urls: new Map(data?.list.map(({ fileId, url }) => [fileId, url])),
    expiresAtMs: Math.max(0, data?.expireTime ?? 0) * 1000,
  }
}
