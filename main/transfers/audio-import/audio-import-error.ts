import { collectErrorCodes } from '#main/ipc/ipc-error'
import type { AudioImportCode } from '#shared/ipc/audio-import'
import type { IpcError } from '#shared/ipc/reply'

export class AudioImportError extends Error {
  override readonly name = 'AudioImportError'
  readonly code: AudioImportCode

  constructor(code: AudioImportCode) {
    super(code)
    this.code = code
  }
}

export function audioImportCodeOf(cause: unknown): AudioImportCode {
  if (cause instanceof AudioImportError) return cause.code
  if (cause instanceof Error && cause.name === 'AbortError') return 'cancelled'
  return collectErrorCodes(cause).includes('ENOSPC') ? 'storage-unavailable' : 'extract-failed'
}

export function describeAudioImportFailure(cause: unknown): IpcError {
  const code = audioImportCodeOf(cause)
  return { code, message: code, retryable: code === 'extract-failed' }
}
