import type { QueryClient } from '@tanstack/react-query'
import { assertUploadable, createSpaceCheck, refreshStorageUse } from '#renderer/data/notes/storage-space'
import { UploadNetworkError } from '#renderer/data/notes/upload-errors'
import { readUploadReply, type UploadResult, uploadFile } from '#renderer/data/notes/upload-file'
import { buildDefaultApiHeaders } from '#renderer/foundation/http/default-api-headers'
import { IpcRequestError } from '#renderer/foundation/platform/ipc-result'
import { getNativeAudioImport, type ImportOptions, runNativeImportPhase } from './native-audio-import'
import type { AudioUploadArtifact } from './prepare-dropped-audio'

export async function uploadAudioArtifact(
  artifact: AudioUploadArtifact,
  token: string,
  options: ImportOptions & { readonly queryClient: QueryClient },
): Promise<UploadResult> {
  const { signal, queryClient, onProgress } = options
  signal.throwIfAborted()
  if (artifact.kind === 'file') return uploadFile(token, artifact.file, 'audio', onProgress, { signal, queryClient })
  const importer = getNativeAudioImport()
  if (importer === null) throw new Error('native-unavailable')
  await assertUploadable(queryClient, token, artifact, 'audio')
  await createSpaceCheck(queryClient, token)(artifact.size)

  const request = { token, artifactId: artifact.artifactId, headers: buildDefaultApiHeaders() }
  const { status, body } = await runNativeImportPhase(importer, 'upload', options, (task) =>
    importer.upload({ ...task, ...request }),
  ).catch((error: unknown) => {
    // The core has one code for every transfer that broke off.
    throw error instanceof IpcRequestError && error.retryable ? new UploadNetworkError() : error
  })
  refreshStorageUse(queryClient, token)
  signal.throwIfAborted()
  return readUploadReply(token, status, body)
}
