import { type QueryClient, queryOptions } from '@tanstack/react-query'
import { withQueryFetchReporting } from '#renderer/foundation/errors/fetch-reporting-query-cache'
import { callBackend } from '#renderer/foundation/http/call-backend'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { API_CODE } from '#shared/backend-api/codes'
import { getStorageUse, type StorageUse } from '#shared/backend-api/user'
import { UserFacingError } from './note-errors'
import { type UploadCandidate, type UploadType, uploadRules } from './upload-rules'

function storageUseQuery(token: string) {
  return queryOptions({
    queryKey: ['user', 'storage', accessTokenDigest(token)],
    queryFn: (context) => callBackend(getStorageUse, { token, domain: 'file', ...withQueryFetchReporting(context) }),
    staleTime: 30_000,
    retry: false,
  })
}

/**
 * Checks the files of one batch against the free space, counting those that it has let through. It throws the refusal
 * that the backend would send after the upload. When the storage use cannot be read, the backend decides.
 */
export function createSpaceCheck(client: QueryClient, token: string): (size: number) => Promise<void> {
  let reading: Promise<StorageUse | undefined> | undefined
  let acceptedBytes = 0

  return async function checkSpace(size) {
    reading ??= client.fetchQuery(storageUseQuery(token)).catch(() => undefined)
    const use = await reading
    if (use === undefined || use.limitSize <= 0) return
    const usedSize = use.usedSize + acceptedBytes
    if (usedSize + (use.reservedBytes ?? 0) + size > use.limitSize) {
      // Space may be freed before the next attempt.
      refreshStorageUse(client, token)
      throw new ApiBusinessError({ code: API_CODE.storageFull, data: { ...use, usedSize } }, '')
    }
    acceptedBytes += size
  }
}

/** Throws a `UserFacingError` for a file that the upload rules refuse. */
export async function assertUploadable(
  client: QueryClient,
  token: string,
  file: UploadCandidate,
  type: UploadType,
): Promise<void> {
  const refusal = uploadRules.validate(file, await uploadRules.current(client, token), type)
  if (refusal !== null) throw new UserFacingError('The upload rules refuse the file', refusal)
}

export function refreshStorageUse(client: QueryClient, token: string): void {
  void client.invalidateQueries({ queryKey: storageUseQuery(token).queryKey })
}
