import {
  closeCodec,
  PLATFORM_SAMPLE_RATE,
  type PlatformCodecs,
  platformEncoderConfig,
  submitBlock,
  toPlatformSamples,
} from './platform-codecs'
import {
  AAC_FRAME_SAMPLES,
  type AacOutput,
  copyBytes,
  frameCountOf,
  readSamples,
  type TranscodeJobInput,
  type TranscodeResult,
  writeM4a,
} from './transcode-job'
import { upsamplePcm3x } from './upsample'

const SLICE_FRAMES = 8000
const RANGE_FRAMES = 64 * SLICE_FRAMES
const MAX_QUEUED_REQUESTS = 4
const MAX_FRAMES_AHEAD = 8 * PLATFORM_SAMPLE_RATE

interface PlatformEngine {
  readonly codecs: PlatformCodecs
  /** Used unless the encoder marks its priming by a negative timestamp. */
  readonly primingSamples: number
}

/** An encoder whose frames reach the output in order. Its first failure, or the output's, is thrown by every call. */
function openEncoder({ codecs, primingSamples }: PlatformEngine, channels: number, aac: AacOutput) {
  let failure: Error | null = null
  let muxing = Promise.resolve()
  let submittedFrames = 0
  let muxedFrames = 0
  let wake = () => {}

  function fail(error: unknown): void {
    failure ??= error instanceof Error ? error : new Error(String(error))
    wake()
  }

  function output(chunk: EncodedAudioChunk, metadata?: EncodedAudioChunkMetadata): void {
    const description = metadata?.decoderConfig?.description
    const audioSpecificConfig = description && copyBytes(description)
    const frame = new Uint8Array(chunk.byteLength)
    chunk.copyTo(frame)
    async function mux(): Promise<void> {
      if (failure) return
      const marked = toPlatformSamples(-chunk.timestamp)
      const stream = { sampleRate: PLATFORM_SAMPLE_RATE, primingSamples: marked > 0 ? marked : primingSamples }
      if (audioSpecificConfig) aac.begin({ ...stream, audioSpecificConfig })
      await aac.addPacket(frame)
      muxedFrames += AAC_FRAME_SAMPLES
      wake()
    }
    muxing = muxing.then(mux).catch(fail)
  }

  const encoder = new codecs.AudioEncoder({ output, error: fail })
  encoder.ondequeue = () => wake()
  const isBusy = () => encoder.encodeQueueSize > MAX_QUEUED_REQUESTS || submittedFrames - muxedFrames > MAX_FRAMES_AHEAD

  async function step(work: () => unknown): Promise<void> {
    try {
      if (!failure) await work()
    } catch (error) {
      fail(error)
    }
    if (failure) throw failure
  }

  async function submit(data: Int16Array<ArrayBuffer>): Promise<void> {
    if (encoder.state !== 'configured') throw new Error(`The AAC encoder is ${encoder.state}`)
    submitBlock(codecs, encoder, { data, channels, position: submittedFrames })
    submittedFrames += data.length / channels
    while (!failure && encoder.state === 'configured' && isBusy()) {
      await new Promise<void>((resolve) => {
        wake = resolve
      })
    }
  }

  return {
    configure: () => step(() => encoder.configure(platformEncoderConfig(channels))),
    submit: (data: Int16Array<ArrayBuffer>) => step(() => submit(data)),
    flush: () => step(() => encoder.flush().then(() => muxing)),
    close: () => closeCodec(encoder),
  }
}

async function encode({ pcm, onProgress }: TranscodeJobInput, engine: PlatformEngine, aac: AacOutput): Promise<void> {
  const { channels } = pcm
  const sliceLength = SLICE_FRAMES * channels
  const buffer = new Int16Array(3 * sliceLength)
  const encoder = openEncoder(engine, channels, aac)
  try {
    await encoder.configure()
    const frames = frameCountOf(pcm)
    for (let start = 0; start < frames; start += RANGE_FRAMES) {
      const end = Math.min(frames, start + RANGE_FRAMES)
      // The last samples of a range are interpolated towards the first frame of the next.
      const samples = await readSamples(pcm, start, Math.min(frames, end + 1))
      for (let at = 0; at < (end - start) * channels; at += sliceLength) {
        const slice = samples.subarray(at, at + sliceLength)
        await encoder.submit(upsamplePcm3x(slice, channels, samples.subarray(at + sliceLength), buffer))
      }
      onProgress(end / frames)
    }
    // Not every encoder gives up the samples that its priming has delayed. Silence pushes them out; the muxer drops it.
    await encoder.submit(buffer.fill(0))
    await encoder.flush()
  } finally {
    encoder.close()
  }
}

/** Encodes with the operating system's AAC encoder. */
export function transcodeWithPlatformEncoder(job: TranscodeJobInput, engine: PlatformEngine): Promise<TranscodeResult> {
  return writeM4a(job, (aac) => encode(job, engine, aac))
}
