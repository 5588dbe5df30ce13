import { registerAacEncoder } from '@mediabunny/aac-encoder'
import { AdtsOutputFormat, AudioSample, AudioSampleSource, NullTarget, Output } from 'mediabunny'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { type EncoderSegment, PRIMING_FRAMES } from './encoder-segments'
import { AAC_BITRATE, AAC_FRAME_SAMPLES, type AacOutput, copyBytes, type PcmSource, readSamples } from './transcode-job'

/** The encoder moves its whole input buffer after every frame, so it is given little at a time. */
const SLICE_FRAMES = 4
/** Far more than the encoder and its queue hold back. */
const MAX_SILENT_FRAMES = 64

export type SegmentEncoder = ReturnType<typeof createSegmentEncoder>

/**
 * One WebAssembly encoder, on a thread of its own. Starting and compiling one costs about as much as a minute of audio,
 * so it takes segment after segment as one stream. Await each call before the next.
 */
export function createSegmentEncoder(pcm: PcmSource, aac: AacOutput) {
  const { channels } = pcm
  const frameLength = AAC_FRAME_SAMPLES * channels
  let submittedFrames = 0
  let receivedFrames = 0
  let wanted = { from: 0, frames: [] as Uint8Array[] }

  registerAacEncoder()
  const source = new AudioSampleSource({
    codec: 'aac',
    bitrate: AAC_BITRATE,
    onEncodedPacket({ data }, metadata) {
      if (receivedFrames++ >= wanted.from) wanted.frames.push(data)
      const description = metadata?.decoderConfig?.description
      if (description === undefined) return
      const primingSamples = PRIMING_FRAMES * AAC_FRAME_SAMPLES
      aac.begin({ sampleRate: PCM_SAMPLE_RATE, audioSpecificConfig: copyBytes(description), primingSamples })
    },
  })
  // The encoder runs only inside an output. This one is thrown away, and its format keeps no tables in memory.
  const output = new Output({ format: new AdtsOutputFormat(), target: new NullTarget() })
  output.addAudioTrack(source)

  /** Pads the samples with silence to whole frames. */
  async function submit(samples: Int16Array): Promise<void> {
    const frameCount = Math.ceil(samples.length / frameLength)
    const data = new Int16Array(frameCount * frameLength)
    data.set(samples)
    const timestamp = (submittedFrames * AAC_FRAME_SAMPLES) / PCM_SAMPLE_RATE
    const slice = new AudioSample({
      format: 's16',
      numberOfChannels: channels,
      sampleRate: PCM_SAMPLE_RATE,
      data,
      timestamp,
    })
    submittedFrames += frameCount
    await source.add(slice).finally(() => slice.close())
  }

  return {
    /** Returns the AAC frames that belong to the segment. */
    async encode({ readStart, readEnd, firstFrame, frameCount }: EncoderSegment): Promise<Uint8Array[]> {
      const samples = await readSamples(pcm, readStart, readEnd)
      if (output.state === 'pending') await output.start()
      const frames: Uint8Array[] = []
      wanted = { from: submittedFrames + firstFrame, frames }
      const sliceLength = SLICE_FRAMES * frameLength
      for (let at = 0; at < samples.length; at += sliceLength) await submit(samples.subarray(at, at + sliceLength))
      // Silence pushes out the frames that are held back.
      for (let silent = 0; frames.length < frameCount && silent < MAX_SILENT_FRAMES; silent++) {
        await submit(new Int16Array(frameLength))
      }
      if (frames.length >= frameCount) return frames.slice(0, frameCount)
      throw new Error(`The encoder produced ${frames.length} of a segment's ${frameCount} AAC frames`)
    },
    close: () => output.cancel(),
  }
}
