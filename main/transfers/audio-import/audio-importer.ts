import { randomUUID } from 'node:crypto'
import type {
  AudioImportProgress,
  AudioPrepareRequest,
  AudioPrepareResult,
  AudioUploadRequest,
} from '#shared/ipc/audio-import'
import type { JobTable } from '../job-table'
import { type UploadResponse, uploadMultipartFileFromDisk } from '../multipart-upload'
import { AudioImportError, audioImportCodeOf } from './audio-import-error'
import { isSameContent, type PreparedAudio, prepareAudioFile } from './prepare-audio-file'

export interface AudioImporterOptions {
  readonly apiBaseUrl: string
  readonly tempFolder: string
  readonly jobs: JobTable<number>
  /** Null while the token is being changed. */
  getToken(): Promise<string | null>
  findHelper(): string | null
}

/** The page that asks. */
export interface ImportOwner {
  readonly id: number
  sendProgress(progress: AudioImportProgress): void
}

interface Artifact extends PreparedAudio {
  readonly ownerId: number
  uploadTaskId?: string
}

const withoutSlash = (url: string) => url.replace(/\/$/, '')

/** Prepares audio files for pages, keeps each result for its page, and uploads it from disk. */
export function createAudioImporter({ apiBaseUrl, tempFolder, jobs, getToken, findHelper }: AudioImporterOptions) {
  const artifacts = new Map<string, Artifact>()

  /** A change of sign-in or the loss of the page aborts the signal. */
  async function runJob<Result>(
    owner: ImportOwner,
    request: AudioPrepareRequest,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const signal = jobs.register(request.taskId, owner.id)
    if (signal === null) throw new AudioImportError('extract-failed')
    try {
      const isCurrent =
        withoutSlash(request.apiBaseUrl) === withoutSlash(apiBaseUrl) && request.token === (await getToken())
      if (!isCurrent || signal.aborted) throw new AudioImportError('cancelled')
      return await work(signal)
    } catch (error) {
      // An abort also closes the file under a running upload.
      throw signal.aborted ? new AudioImportError('cancelled') : error
    } finally {
      jobs.release(request.taskId)
    }
  }

  async function discard(matches: (artifact: Artifact) => boolean): Promise<void> {
    const discarded = [...artifacts].filter(([, artifact]) => matches(artifact))
    for (const [artifactId] of discarded) artifacts.delete(artifactId)
    await Promise.all(discarded.map(([, { cleanup }]) => cleanup()))
  }

  return {
    prepare(owner: ImportOwner, filePath: string, request: AudioPrepareRequest): Promise<AudioPrepareResult> {
      return runJob(owner, request, async (signal): Promise<AudioPrepareResult> => {
        const onProgress = createProgressReporter(owner, request.taskId, 'prepare', signal)
        let prepared: PreparedAudio | undefined
        try {
          prepared = await prepareAudioFile(filePath, tempFolder, { executable: findHelper(), signal, onProgress })
          signal.throwIfAborted()
        } catch (error) {
          await prepared?.cleanup()
          return { ok: false, code: signal.aborted ? 'cancelled' : audioImportCodeOf(error) }
        }
        const artifactId = randomUUID()
        artifacts.set(artifactId, { ...prepared, ownerId: owner.id })
        onProgress(1)
        const { mode, file, source } = prepared
        return {
          ok: true,
          artifactId,
          mode,
          size: file.size,
          sourceCodec: source.codec,
          durationSeconds: source.durationSeconds,
        }
      })
    },

    async upload(owner: ImportOwner, request: AudioUploadRequest): Promise<UploadResponse> {
      const { taskId, token, headers } = request
      const artifact = artifacts.get(request.artifactId)
      if (artifact?.ownerId !== owner.id) throw new AudioImportError('cancelled')
      if (artifact.uploadTaskId !== undefined) throw new AudioImportError('extract-failed')
      const { handle, stats, size } = artifact.file
      async function assertUnchanged(): Promise<void> {
        if (!isSameContent(stats, await handle.stat())) throw new AudioImportError('extract-failed')
      }

      artifact.uploadTaskId = taskId
      try {
        return await runJob(owner, request, async (signal) => {
          await assertUnchanged()
          const onProgress = createProgressReporter(owner, taskId, 'upload', signal)
          const url = `${withoutSlash(apiBaseUrl)}/file/upload`
          const response = await uploadMultipartFileFromDisk({
            url,
            file: handle,
            size,
            token,
            headers,
            signal,
            onProgress,
          })
          await assertUnchanged()
          signal.throwIfAborted()
          return response
        })
      } finally {
        artifact.uploadTaskId = undefined
      }
    },

    cancel(ownerId: number, taskId: string): void {
      if (!jobs.abort(taskId, ownerId)) throw new AudioImportError('extract-failed')
    },

    async release(ownerId: number, artifactId: string): Promise<void> {
      const artifact = artifacts.get(artifactId)
      if (artifact === undefined) return
      if (artifact.ownerId !== ownerId) throw new AudioImportError('extract-failed')
      if (artifact.uploadTaskId !== undefined) jobs.abort(artifact.uploadTaskId)
      await discard((each) => each === artifact)
    },

    discardOwner: (ownerId: number) => discard((artifact) => artifact.ownerId === ownerId),

    /** Ends everything that was begun under the last token. */
    invalidate(): Promise<void> {
      jobs.abortAll()
      return discard(() => true)
    },
  }
}

function createProgressReporter(
  owner: ImportOwner,
  taskId: string,
  phase: AudioImportProgress['phase'],
  signal: AbortSignal,
) {
  let lastPercent = -1
  return (progress: number) => {
    const percent = Math.floor(progress * 100)
    if (signal.aborted || percent <= lastPercent) return
    lastPercent = percent
    owner.sendProgress({ taskId, phase, progress })
  }
}
