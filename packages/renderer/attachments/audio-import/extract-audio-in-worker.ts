import {
  openAudioImportDirectory,
  removeAudioImportFile,
  reserveAudioImportFile,
  sweepAudioImportDirectory,
} from './audio-import-storage'
import type {
  ExtractedAudio,
  ExtractFailureCode,
  ExtractMessage,
  ExtractOutcome,
  ExtractStart,
} from './extract-messages'
import type { ImportOptions } from './native-audio-import'

type Failure = { readonly ok: false; readonly code: ExtractFailureCode | 'cancelled' | 'unsupported-environment' }

/** The converted file is valid until `cleanup` is called. */
export async function extractAudioInWorker(
  file: File,
  options: ImportOptions,
): Promise<({ readonly ok: true; cleanup(): Promise<void> } & ExtractedAudio) | Failure> {
  if (options.signal.aborted) return { ok: false, code: 'cancelled' }
  const tmpFileName = `${crypto.randomUUID()}.m4a`
  const release = await reserveAudioImportFile(tmpFileName).catch(() => null)
  if (release === null) return { ok: false, code: 'storage-unavailable' }
  // The next import sweeps again.
  sweepAudioImportDirectory().catch(() => {})

  let cleaning: Promise<void> | undefined
  function cleanup(): Promise<void> {
    cleaning ??= openAudioImportDirectory()
      .then((directory) => removeAudioImportFile(directory, tmpFileName))
      .finally(release)
    return cleaning
  }

  const outcome = await runWorker({ kind: 'start', file, tmpFileName }, options)
  if (!outcome.ok || outcome.mode === 'passthrough') await cleanup()
  return outcome.ok ? { ...outcome, cleanup } : outcome
}

async function runWorker(
  start: ExtractStart,
  { signal, onProgress }: ImportOptions,
): Promise<ExtractOutcome | Failure> {
  if (signal.aborted) return { ok: false, code: 'cancelled' }
  let worker: Worker
  try {
    worker = new Worker(new URL('./worker/extract.worker.ts', import.meta.url), { type: 'module' })
  } catch {
    return { ok: false, code: 'unsupported-environment' }
  }
  const listening = new AbortController()
  const outcome = await new Promise<ExtractOutcome | Failure>((resolve, reject) => {
    const options = { signal: listening.signal }
    const receive = ({ data }: MessageEvent<ExtractMessage>) =>
      data.kind === 'progress' ? onProgress(data.value) : resolve(data.outcome)
    signal.addEventListener('abort', () => resolve({ ok: false, code: 'cancelled' }), options)
    worker.addEventListener('message', receive, options)
    worker.addEventListener('error', reject, options)
    worker.addEventListener('messageerror', reject, options)
    worker.postMessage(start)
  }).catch((): Failure => ({ ok: false, code: 'extract-failed' }))
  listening.abort()
  worker.terminate()
  return outcome
}
