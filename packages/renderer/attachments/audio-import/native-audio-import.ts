import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { IpcRequestError, unwrapIpcResult } from '#renderer/foundation/platform/ipc-result'
import { getPlatform } from '#renderer/foundation/platform/platform'
import type { AudioImportProgress, AudioPrepareRequest } from '#shared/ipc/audio-import'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { IpcReply } from '#shared/ipc/reply'

export type NativeAudioImport = NonNullable<DesktopBridge['audioImport']>

export interface ImportOptions {
  readonly signal: AbortSignal
  onProgress(fraction: number): void
}

export function getNativeAudioImport(): NativeAudioImport | null {
  return getDesktopBridge()?.audioImport ?? null
}

/** Runs one request to the core under a task id of its own, with its progress and its cancellation. */
export async function runNativeImportPhase<Result>(
  importer: NativeAudioImport,
  phase: AudioImportProgress['phase'],
  { signal, onProgress }: ImportOptions,
  run: (task: Omit<AudioPrepareRequest, 'token'>) => Promise<IpcReply<Result>>,
): Promise<Result> {
  signal.throwIfAborted()
  const taskId = crypto.randomUUID()
  const unsubscribe = importer.onProgress((event) => {
    if (event.taskId === taskId && event.phase === phase && !signal.aborted) onProgress(event.progress)
  })
  const cancel = () => void importer.cancel(taskId)
  signal.addEventListener('abort', cancel)
  try {
    return unwrapIpcResult(await run({ taskId, apiBaseUrl: getPlatform().env.apiBaseUrl ?? '' }))
  } catch (error) {
    const isCancelled = error instanceof IpcRequestError && error.code === 'cancelled'
    throw isCancelled ? new DOMException('Import cancelled', 'AbortError') : error
  } finally {
    signal.removeEventListener('abort', cancel)
    unsubscribe()
  }
}
