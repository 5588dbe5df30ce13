import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { unwrapIpcResult, unwrapIpcResultOr } from '#renderer/foundation/platform/ipc-result'
import { downloadUrlToFile, suggestedFileName } from '#renderer/markdown/file-urls/download-url-to-file'

/** Null while the size is unknown. */
type OnProgress = (fraction: number | null) => void

export type AudioSaveResult =
  | { readonly kind: 'cancelled' }
  /** `reveal` shows the file in its folder and tells whether it is still there. */
  | { readonly kind: 'saved'; readonly reveal: (() => Promise<boolean>) | null }

async function saveInBrowser(url: string, name: string, onProgress: OnProgress): Promise<AudioSaveResult> {
  try {
    await downloadUrlToFile(url, name, onProgress)
    return { kind: 'saved', reveal: null }
  } catch (error) {
    if (isAbortError(error)) return { kind: 'cancelled' }
    throw error
  }
}

export async function saveAudioFile(url: string, name: string, onProgress: OnProgress): Promise<AudioSaveResult> {
  const downloads = getDesktopBridge()?.downloads
  if (downloads === undefined) return saveInBrowser(url, name, onProgress)
  const taskId = crypto.randomUUID()
  const unsubscribe = downloads.onProgress(({ receivedBytes, totalBytes, ...progress }) => {
    if (progress.taskId === taskId) onProgress(totalBytes > 0 ? Math.min(1, receivedBytes / totalBytes) : null)
  })
  try {
    const outcome = unwrapIpcResult(await downloads.save({ taskId, url, suggestedName: suggestedFileName(url, name) }))
    if (outcome === 'cancelled') return { kind: 'cancelled' }
    if (outcome === 'failed') throw new Error('Desktop download failed')
    onProgress(1)
    return { kind: 'saved', reveal: async () => unwrapIpcResultOr(await downloads.reveal(taskId), false) }
  } finally {
    unsubscribe()
  }
}
