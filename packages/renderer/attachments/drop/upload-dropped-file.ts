import type { QueryClient } from '@tanstack/react-query'
import { hasFileChanged, type UploadResult, uploadFile } from '#renderer/data/notes/upload-file'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import * as m from '#renderer/messages/attachments'
import { uploadFileChanged } from '#renderer/messages/uploads'
import { type AudioFailureCode, prepareDroppedAudio } from '../audio-import/prepare-dropped-audio'
import { uploadAudioArtifact } from '../audio-import/upload-audio-artifact'
import type { ClassifiedFile } from './classify-dropped-file'

export type UploadOutcome =
  | { readonly kind: 'uploaded'; readonly result: UploadResult }
  | { readonly kind: 'cancelled' }
  | { readonly kind: 'unsupported'; readonly message: string; readonly retryable?: boolean }

export interface DroppedFileUploadOptions {
  readonly signal: AbortSignal
  readonly queryClient: QueryClient
  /** Shared by the files that are sent one after the other. */
  readonly checkSpace?: (size: number) => Promise<void>
  onProgress(fraction: number): void
}

const AUDIO_FAILURES: Partial<Record<AudioFailureCode, () => string>> = {
  'no-audio-track': m.audioImportNoTrack,
  'unsupported-channels': m.audioImportChannels,
  'unknown-codec': m.audioImportFormat,
  'undecodable-codec': m.audioImportFormat,
  'storage-unavailable': m.audioImportStorage,
  'encoder-unavailable': m.audioImportUnavailable,
  'native-unavailable': m.audioImportUnavailable,
  'unsupported-environment': m.audioImportUnavailable,
}

/** Audio is converted first, which is the first half of its progress. A failed transfer throws. */
export async function uploadDroppedFile(
  { file, kind, uploadType }: ClassifiedFile,
  token: string,
  { signal, queryClient, checkSpace, onProgress }: DroppedFileUploadOptions,
): Promise<UploadOutcome> {
  if (kind !== 'audio') {
    const options = { signal, queryClient, checkSpace }
    return { kind: 'uploaded', result: await uploadFile(token, file, uploadType, onProgress, options) }
  }

  // A conversion that starts again in the worker must not move the progress back.
  let highest = 0
  function report(fraction: number): void {
    highest = Math.max(highest, fraction)
    onProgress(highest)
  }

  const prepared = await prepareDroppedAudio(file, token, { signal, onProgress: (fraction) => report(fraction / 2) })
  if (!prepared.ok) {
    if (signal.aborted || prepared.code === 'cancelled') return { kind: 'cancelled' }
    if (await hasFileChanged(file)) return { kind: 'unsupported', message: uploadFileChanged({ name: file.name }) }
    addRendererBreadcrumb('media', 'audio import failed', { code: prepared.code }, 'warning')
    const message = (AUDIO_FAILURES[prepared.code] ?? m.audioImportFailed)()
    return { kind: 'unsupported', message, retryable: prepared.code === 'storage-unavailable' }
  }
  try {
    const options = { signal, queryClient, onProgress: (fraction: number) => report(0.5 + fraction / 2) }
    return { kind: 'uploaded', result: await uploadAudioArtifact(prepared.artifact, token, options) }
  } finally {
    await prepared.artifact.cleanup()
  }
}
