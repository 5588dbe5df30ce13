import {
  createMp4AacMuxer,
  DEFAULT_FLUSH_CHUNK_BYTES,
  type Mp4AacMuxer,
} from '#shared/recording-domain/m4a/mp4-aac-muxer'
import type { AacTrack } from '#shared/recording-domain/m4a/mp4-boxes'
import { PCM_SAMPLE_RATE, type PcmChannels, sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'

export const AAC_BITRATE = 64_000
export const AAC_FRAME_SAMPLES = 1024

/** Up to twenty minutes the file is put together in memory. */
const IN_MEMORY_FRAMES = 1200 * PCM_SAMPLE_RATE

export interface PcmSource {
  readonly channels: PcmChannels
  readonly byteLength: number
  read(start: number, end: number): Promise<Int16Array<ArrayBuffer>>
}

export interface TranscodeSink {
  writeOut(offset: number, bytes: Uint8Array): Promise<void>
  finalize(options: { fastStartRelocate: boolean }): Promise<{ byteLength: number; fastStartRelocated: boolean }>
  /** Does nothing once the sink has ended. */
  abort(): Promise<void>
}

export interface TranscodeJobInput {
  readonly pcm: PcmSource
  readonly sink: TranscodeSink
  onProgress(fraction: number): void
}

export interface TranscodeResult {
  readonly sizeBytes: number
  readonly fastStartRelocated: boolean
}

/** Where an engine puts its frames. The stream is described before the first of them; repeats are ignored. */
export interface AacOutput {
  begin(stream: Pick<AacTrack, 'sampleRate' | 'audioSpecificConfig' | 'primingSamples'>): void
  addPacket(frame: Uint8Array): Promise<void>
}

export function frameCountOf({ byteLength, channels }: PcmSource): number {
  return Math.floor(byteLength / sampleGridBytes(channels))
}

/** The interleaved samples of the frames from `start` up to `end`. */
export async function readSamples(pcm: PcmSource, start: number, end: number): Promise<Int16Array<ArrayBuffer>> {
  const frameBytes = sampleGridBytes(pcm.channels)
  const samples = await pcm.read(start * frameBytes, end * frameBytes)
  const expectedBytes = (end - start) * frameBytes
  if (samples.byteLength === expectedBytes) return samples
  throw new Error(`Short PCM read at frame ${start}: ${samples.byteLength} != ${expectedBytes}`)
}

export function copyBytes(source: AllowSharedBufferSource): Uint8Array {
  const isView = ArrayBuffer.isView(source)
  return (isView ? new Uint8Array(source.buffer, source.byteOffset, source.byteLength) : new Uint8Array(source)).slice()
}

/** Makes an M4A file of the frames that `encode` produces. The sink is finalized, or aborted on any failure. */
export async function writeM4a(
  { pcm, sink }: TranscodeJobInput,
  encode: (output: AacOutput) => Promise<void>,
): Promise<TranscodeResult> {
  const frames = frameCountOf(pcm)
  const isInMemory = frames <= IN_MEMORY_FRAMES
  let muxer: Mp4AacMuxer | undefined

  function requireMuxer(): Mp4AacMuxer {
    if (muxer) return muxer
    throw new Error('The encoder produced no decoder configuration; the M4A would be unplayable')
  }

  try {
    if (frames === 0) throw new Error('Recording contains no audio samples')
    await encode({
      addPacket: async (frame) => requireMuxer().addPacket(frame),
      begin(stream) {
        muxer ??= createMp4AacMuxer({
          ...stream,
          channels: pcm.channels,
          bitrate: AAC_BITRATE,
          frameSamples: AAC_FRAME_SAMPLES,
          exactDurationSamples: (frames * stream.sampleRate) / PCM_SAMPLE_RATE,
          fastStart: isInMemory ? 'in-memory' : 'trailing',
          flushChunkBytes: DEFAULT_FLUSH_CHUNK_BYTES,
          writeOut: sink.writeOut,
        })
      },
    })
    await requireMuxer().finalize()
    const { byteLength, fastStartRelocated } = await sink.finalize({ fastStartRelocate: !isInMemory })
    return { sizeBytes: byteLength, fastStartRelocated }
  } catch (error) {
    muxer?.cancel()
    // The job's own failure is the one to report.
    await sink.abort().catch(() => {})
    throw error
  }
}
