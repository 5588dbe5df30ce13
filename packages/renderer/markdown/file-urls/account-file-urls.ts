import { useMemo } from 'react'
import { FILE_URLS_PER_REQUEST, fetchFileUrls } from './fetch-file-urls'

const EXPIRY_MARGIN_MS = 300_000

export type FileUrlResolver = (fileId: string, signal?: AbortSignal, force?: boolean) => Promise<string>

/** The account has no such file, or not any more. */
export class MissingFileError extends Error {}

interface QueuedRequest {
  fileId: string
  resolve(url: string): void
  reject(error: unknown): void
}

/** The signed URLs of one account. Ids asked for in the same task share their requests. */
function createAccountFileUrls(token: string) {
  const cache = new Map<string, { url: string; expiresAtMs: number }>()
  const pending = new Map<string, Promise<string>>()
  const forced = new Map<string, Promise<string>>()
  const queue: QueuedRequest[] = []

  function readCached(fileId: string): string | undefined {
    const entry = cache.get(fileId)
    return entry !== undefined && entry.expiresAtMs - Date.now() > EXPIRY_MARGIN_MS ? entry.url : undefined
  }

  async function send(batch: QueuedRequest[]): Promise<void> {
    try {
      const { urls, expiresAtMs } = await fetchFileUrls(
        token,
        batch.map(({ fileId }) => fileId),
      )
      for (const { fileId, resolve, reject } of batch) {
        const url = urls.get(fileId)
        if (url) {
          cache.set(fileId, { url, expiresAtMs })
          resolve(url)
        } else {
          reject(new MissingFileError('Image address unavailable'))
        }
      }
    } catch (error) {
      for (const { reject } of batch) reject(error)
    }
  }

  function flush(): void {
    while (queue.length > 0) void send(queue.splice(0, FILE_URLS_PER_REQUEST))
  }

  function request(fileId: string): Promise<string> {
    return share(
      pending,
      fileId,
      () =>
        new Promise((resolve, reject) => {
          if (queue.push({ fileId, resolve, reject }) === 1) queueMicrotask(flush)
        }),
    )
  }

  function refresh(fileId: string): Promise<string> {
    return share(forced, fileId, async () => {
      cache.delete(fileId)
      // A request that is under way may still return the URL that has just failed. Its own callers see its error.
      await pending.get(fileId)?.catch(() => {})
      cache.delete(fileId)
      return request(fileId)
    })
  }

  return { readCached, request, refresh }
}

function share(running: Map<string, Promise<string>>, fileId: string, start: () => Promise<string>): Promise<string> {
  const promise = running.get(fileId) ?? start().finally(() => running.delete(fileId))
  running.set(fileId, promise)
  return promise
}

const accounts = new Map<string, ReturnType<typeof createAccountFileUrls>>()

export function readCachedFileUrl(token: string, fileId: string): string | undefined {
  return accounts.get(token)?.readCached(fileId)
}

/** `force` skips the cache. Aborting fails this call only; the shared request goes on. */
export async function resolveAccountFileUrl(
  token: string,
  fileId: string,
  signal?: AbortSignal,
  force = false,
): Promise<string> {
  signal?.throwIfAborted()
  const account = accounts.get(token) ?? createAccountFileUrls(token)
  accounts.set(token, account)
  const cached = force ? undefined : account.readCached(fileId)
  if (cached !== undefined) return cached
  return (force ? account.refresh(fileId) : account.request(fileId)).finally(() => signal?.throwIfAborted())
}

export function useAccountFileUrlResolver(token: string | null | undefined): FileUrlResolver | undefined {
  return useMemo<FileUrlResolver | undefined>(
    () => (token ? (fileId, signal, force) => resolveAccountFileUrl(token, fileId, signal, force) : undefined),
    [token],
  )
}
