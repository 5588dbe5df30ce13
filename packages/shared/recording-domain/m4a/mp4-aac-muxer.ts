import { type AacTrack, boxHeader, concatBytes, FILE_TYPE_BOX, movieBox } from './mp4-boxes'

export const DEFAULT_FLUSH_CHUNK_BYTES = 512 * 1024

const BOX_HEADER_BYTES = 8

export interface Mp4AacMuxerOptions extends AacTrack {
  /** "in-memory" writes `moov` first. "trailing" writes the frames as they come, and `moov` after them. */
  readonly fastStart: 'in-memory' | 'trailing'
  readonly flushChunkBytes: number
  writeOut(offset: number, bytes: Uint8Array): Promise<void>
}

export type Mp4AacMuxer = ReturnType<typeof createMp4AacMuxer>

/** Writes AAC frames as an M4A file that plays for exactly `exactDurationSamples`. Await each call before the next. */
export function createMp4AacMuxer(options: Mp4AacMuxerOptions) {
  const { fastStart, flushChunkBytes, frameSamples, primingSamples, exactDurationSamples } = options
  const frameCount = Math.ceil((primingSamples + exactDurationSamples) / frameSamples)
  const dataOffset = FILE_TYPE_BOX.length + BOX_HEADER_BYTES
  const sizes: number[] = []
  let held: Uint8Array[] = []
  let dataBytes = 0
  let writtenBytes = 0
  let state: 'open' | 'finalized' | 'cancelled' = 'open'

  function assertOpen(): void {
    if (state !== 'open') throw new Error(`The MP4 muxer is ${state}`)
  }

  async function write(offset: number, parts: readonly Uint8Array[]): Promise<void> {
    const bytes = concatBytes(parts)
    for (let start = 0; start < bytes.length && state !== 'cancelled'; start += flushChunkBytes) {
      await options.writeOut(offset + start, bytes.subarray(start, start + flushChunkBytes))
    }
  }

  async function flushPiece(): Promise<void> {
    const bytes = concatBytes(held)
    held = [bytes.subarray(flushChunkBytes)]
    await write(dataOffset + writtenBytes, [bytes.subarray(0, flushChunkBytes)])
    writtenBytes += flushChunkBytes
  }

  return {
    async addPacket(frame: Uint8Array): Promise<void> {
      assertOpen()
      // Encoders pad the end with frames that hold nothing of the recording.
      if (sizes.length === frameCount) return
      sizes.push(frame.length)
      held.push(frame)
      dataBytes += frame.length
      while (fastStart === 'trailing' && dataBytes - writtenBytes >= flushChunkBytes) await flushPiece()
    },

    async finalize(): Promise<void> {
      assertOpen()
      state = 'finalized'
      if (sizes.length < frameCount) throw new Error(`The encoder produced ${sizes.length} of ${frameCount} AAC frames`)
      const dataHeader = boxHeader('mdat', dataBytes)
      const movie = movieBox(options, sizes, dataOffset)
      if (fastStart === 'in-memory') {
        return write(0, [FILE_TYPE_BOX, movieBox(options, sizes, dataOffset + movie.length), dataHeader, ...held])
      }
      await write(dataOffset + writtenBytes, [...held, movie])
      await write(0, [FILE_TYPE_BOX, dataHeader])
    },

    cancel(): void {
      state = 'cancelled'
      held = []
    },
  }
}
