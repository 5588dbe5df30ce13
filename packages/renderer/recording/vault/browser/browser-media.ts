import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { toVaultResult } from '#renderer/foundation/recording-storage/opfs-errors'
import {
  findFile,
  findRecordingDirectory,
  M4A_FILE,
  PCM_FILE,
  readFileRange,
} from '#renderer/foundation/recording-storage/opfs-layout'
import { saveBlob } from '#renderer/markdown/file-urls/download-url-to-file'
import type { ExportOutcome } from '#shared/ipc/recording-vault'
import {
  type MediaFiles,
  type MediaPlan,
  type MediaRequest,
  planOwnedMedia,
} from '#shared/recording-domain/storage/media-plan'
import { VaultError } from '#shared/recording-domain/storage/vault-result'
import type { PlaybackMedia, RecordingVaultClient } from '../vault-client'
import type { BrowserLocks } from './browser-locks'

const CHUNK_BYTES = 4 * 1024 * 1024

interface BrowserMediaOptions {
  readonly files: MediaFiles
  readonly locks: Pick<BrowserLocks, 'isCapturing'>
}

type ExportRequest = Parameters<RecordingVaultClient['exportAudioToDisk']>[0]

const fileNameOf = ({ kind }: MediaRequest) => (kind === 'm4a' ? M4A_FILE : PCM_FILE)

/** Reads the file piece by piece, and goes on while a capture appends to it. */
function streamMedia(request: MediaRequest, plan: MediaPlan): ReadableStream<Uint8Array<ArrayBuffer>> {
  const { header, fileOffset, byteLength } = plan
  let position = header.length
  return new ReadableStream({
    start: (controller) => controller.enqueue(header),
    async pull(controller) {
      const length = Math.min(CHUNK_BYTES, byteLength - position)
      if (length === 0) return controller.close()
      const start = fileOffset + position - header.length
      const directory = await findRecordingDirectory(request.recordingId)
      const chunk = await readFileRange(directory, fileNameOf(request), () => [start, start + length])
      if (chunk?.length !== length) throw new VaultError('corrupted')
      position += length
      controller.enqueue(chunk)
    },
  })
}

/** Null where the browser offers no such dialog. Then the file goes to the downloads. */
async function pickTarget(suggestedName: string): Promise<FileSystemFileHandle | null> {
  try {
    return (await window.showSaveFilePicker?.({ suggestedName })) ?? null
  } catch (error) {
    if (isAbortError(error)) throw error
    // The dialog needs a recent click.
    return null
  }
}

/** Playback and export of what is in the browser's file store, to the recording's owner only. */
export function createBrowserMedia({ files, locks }: BrowserMediaOptions) {
  async function openPlaybackMedia(request: MediaRequest): Promise<PlaybackMedia> {
    const { recordingId, kind } = request
    if (await locks.isCapturing(recordingId)) throw new VaultError('lock-conflict')
    const { header, fileOffset, byteLength, mimeType } = await planOwnedMedia(files, request)
    const file = await findFile(await findRecordingDirectory(recordingId), fileNameOf(request))
    if (file === null) throw new VaultError('not-found')
    // The blob only refers to the file, however long the recording is.
    const audio = file.slice(fileOffset, fileOffset + byteLength - header.length)
    const url = URL.createObjectURL(new Blob([header, audio], { type: mimeType }))
    const release = async () => URL.revokeObjectURL(url)
    return { token: url, recordingId, kind, mimeType, byteLength, url, release }
  }

  async function exportAudio(request: ExportRequest): Promise<ExportOutcome> {
    const { recordingId, kind, suggestedFileName, pinnedPayloadBytes, allowActiveCapture, signal } = request
    // The pinned start of a PCM file does not change while capture appends to it.
    const mayCapture = allowActiveCapture === true && kind === 'pcm-as-wav' && pinnedPayloadBytes !== undefined
    if (!mayCapture && (await locks.isCapturing(recordingId))) throw new VaultError('lock-conflict')
    const plan = await planOwnedMedia(files, request)
    const target = await pickTarget(suggestedFileName).catch(() => 'cancelled' as const)
    if (target === 'cancelled') return { status: 'cancelled' }
    signal?.throwIfAborted()
    const content = streamMedia(request, plan)
    if (target === null) {
      const blob = await new Response(content, { headers: { 'content-type': plan.mimeType } }).blob()
      signal?.throwIfAborted()
      saveBlob(blob, suggestedFileName)
    } else {
      // The browser puts the file in place when the stream has ended, and only then.
      await content.pipeTo(await target.createWritable(), { signal })
    }
    return { status: 'exported', byteLength: plan.byteLength }
  }

  return {
    openPlaybackMedia: (request: MediaRequest) => toVaultResult(() => openPlaybackMedia(request)),
    exportAudioToDisk: (request: ExportRequest) => toVaultResult(() => exportAudio(request)),
  }
}
