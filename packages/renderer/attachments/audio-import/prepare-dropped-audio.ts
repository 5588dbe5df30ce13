import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { isMacDesktop } from '#renderer/foundation/platform/platform-env'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import type { AudioImportCode } from '#shared/ipc/audio-import'
import { extractAudioInWorker } from './extract-audio-in-worker'
import type { ExtractedAudio, ExtractFailureCode } from './extract-messages'
import { getNativeAudioImport, type ImportOptions, runNativeImportPhase } from './native-audio-import'

export type AudioFailureCode = AudioImportCode | ExtractFailureCode | 'unsupported-environment'

/** `cleanup` never fails and may be called again. */
export type AudioUploadArtifact = { cleanup(): Promise<void> } & (
  | { readonly kind: 'native'; readonly artifactId: string; readonly name: string; readonly size: number }
  | { readonly kind: 'file'; readonly file: File }
)

export type PreparedAudio =
  | ({ readonly ok: true; readonly artifact: AudioUploadArtifact } & Omit<ExtractedAudio, 'file'>)
  | { readonly ok: false; readonly code: AudioFailureCode }

const WORKER_MAY_DO_BETTER = new Set<AudioFailureCode>(['native-unavailable', 'native-unsupported', 'extract-failed'])

/** Converts audio to what the backend takes: by the core on macOS, else, or when that declines, in a worker. */
export async function prepareDroppedAudio(file: File, token: string, options: ImportOptions): Promise<PreparedAudio> {
  const native = isMacDesktop(getPlatform().env) ? await prepareNatively(file, token, options) : null
  if (native !== null) return native
  const extracted = await extractAudioInWorker(file, options)
  if (!extracted.ok) return extracted
  const { file: converted, cleanup, ...details } = extracted
  return { ...details, artifact: { kind: 'file', file: converted, cleanup } }
}

/** Null when the worker should try. */
async function prepareNatively(file: File, token: string, options: ImportOptions): Promise<PreparedAudio | null> {
  const importer = getNativeAudioImport()
  if (importer === null) return fallBack({ reason: 'native-unavailable' })
  try {
    const result = await runNativeImportPhase(importer, 'prepare', options, (task) =>
      importer.prepare(file, { ...task, token }),
    )
    if (!result.ok) {
      options.signal.throwIfAborted()
      return WORKER_MAY_DO_BETTER.has(result.code) ? fallBack({ reason: result.code }) : result
    }
    const { artifactId, size, ...details } = result
    const cleanup = async () => void (await importer.release(artifactId))
    if (!options.signal.aborted)
      return { ...details, artifact: { kind: 'native', artifactId, name: file.name, size, cleanup } }
    await cleanup()
  } catch (error) {
    if (!options.signal.aborted && !isAbortError(error)) {
      return fallBack({ reason: 'native-exception', errorName: error instanceof Error ? error.name : 'unknown' })
    }
  }
  return { ok: false, code: 'cancelled' }
}

function fallBack(details: Record<string, string>): null {
  addRendererBreadcrumb('media', 'native audio extract fell back to web worker', details)
  return null
}
