import { Mp4OutputFormat, Output, StreamTarget, type StreamTargetChunk } from 'mediabunny'
import { type AudioEdit, rewriteMoovEditList } from '#shared/audio-import/moov-edit-list'
import { removeAudioImportFile } from '../audio-import-storage'

const STORAGE_UNAVAILABLE = 'Audio import storage unavailable'

export interface ImportOutputTarget {
  readonly output: Output
  /** Applies the edit to the finished output and returns its content. */
  take(edit: AudioEdit): Promise<Blob>
  /** Deletes an output that was not taken. */
  dispose(): Promise<void>
}

/** An MP4 that is streamed into the page's private store. Only its `moov` box is held in memory. */
export async function openImportOutputTarget(
  directory: FileSystemDirectoryHandle | null,
  fileName: string,
): Promise<ImportOutputTarget> {
  if (directory === null) throw new Error(STORAGE_UNAVAILABLE)
  const file = await directory.getFileHandle(fileName, { create: true })
  const handle = await file.createSyncAccessHandle().catch(async (error: unknown) => {
    await removeAudioImportFile(directory, fileName)
    throw error
  })

  function write({ data, position }: Pick<StreamTargetChunk, 'data' | 'position'>): void {
    for (let done = 0; done < data.length; ) {
      const written = handle.write(data.subarray(done), { at: position + done })
      if (written <= 0) throw new DOMException(STORAGE_UNAVAILABLE, 'QuotaExceededError')
      done += written
    }
  }

  let moov: { data: Uint8Array; position: number } | undefined
  const output = new Output({
    format: new Mp4OutputFormat({
      fastStart: false,
      onMoov(data, position) {
        moov = { data: data.slice(), position }
      },
    }),
    target: new StreamTarget(new WritableStream({ write }), { chunked: true, chunkSize: 1024 * 1024 }),
  })

  return {
    output,
    take(edit) {
      if (moov === undefined) throw new Error('missing-audio-metadata')
      // The box is the last in the file, so nothing moves when its length changes.
      const data = rewriteMoovEditList(moov.data, edit)
      write({ data, position: moov.position })
      handle.truncate(moov.position + data.length)
      handle.flush()
      handle.close()
      return file.getFile()
    },
    async dispose() {
      // The writer may be the very thing that failed.
      if (output.state !== 'finalized') await output.cancel().catch(() => {})
      handle.close()
      await removeAudioImportFile(directory, fileName)
    },
  }
}
