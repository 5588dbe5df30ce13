import type { StreamUploadProgressEvent } from '#shared/ipc/recording-vault'
import type { UploadCallbacks } from './stream-uploader'

/** Passes on the start of an upload and at most one event per whole percent. */
export function createUploadProgressReporter(
  uploadId: string,
  send: (event: StreamUploadProgressEvent) => void,
): UploadCallbacks {
  let lastPercent = -1
  return {
    onTransferStarted: () => send({ uploadId, kind: 'started' }),
    onProgress(progress) {
      const percent = Math.floor(progress * 100)
      if (percent <= lastPercent) return
      lastPercent = percent
      send({ uploadId, kind: 'progress', progress })
    },
  }
}
