import { registerAacEncoder } from '@mediabunny/aac-encoder'
import { AudioSample, AudioSampleSource, Mp4OutputFormat, NullTarget, Output } from 'mediabunny'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { type EncoderSegment, PRIMING_FRAMES, planEncoderSegments, trimSegmentFrames } from './encoder-segments'
import {
  AAC_BITRATE,
  AAC_FRAME_SAMPLES,
  type AacOutput,
  copyBytes,
  frameCountOf,
  type PcmSource,
  readSamples,
  type TranscodeJobInput,
  type TranscodeResult,
  writeM4a,
} from './transcode-job'

/** The encoder moves its whole input buffer after every frame, so it is given little at a time. */
const SLICE_FRAMES = 4 * AAC_FRAME_SAMPLES
/** Every encoder has a thread of its own. Half of the cores stay free for the user and the next recording. */
const PARALLEL_SEGMENTS = Math.min(4, Math.ceil((globalThis.navigator?.hardwareConcurrency ?? 4) / 2))

async function encodeSegment(pcm: PcmSource, segment: EncoderSegment, aac: AacOutput): Promise<Uint8Array[]> {
  const samples = await readSamples(pcm, segment.readStart, segment.readEnd)
  const frames: Uint8Array[] = []
  const source = new AudioSampleSource({
    codec: 'aac',
    bitrate: AAC_BITRATE,
    onEncodedPacket({ data }, metadata) {
      frames.push(data)
      const description = metadata?.decoderConfig?.description
      if (description === undefined) return
      const primingSamples = PRIMING_FRAMES * AAC_FRAME_SAMPLES
      aac.begin({ sampleRate: PCM_SAMPLE_RATE, audioSpecificConfig: copyBytes(description), primingSamples })
    },
  })
  // The encoder runs only inside an output. That file is thrown away, because it pads the end of the audio.
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: false }), target: new NullTarget() })
  output.addAudioTrack(source)

  const { channels } = pcm
  const format = { format: 's16', numberOfChannels: channels, sampleRate: PCM_SAMPLE_RATE } as const
  try {
    await output.start()
    for (let at = 0; at * channels < samples.length; at += SLICE_FRAMES) {
      const data = samples.slice(at * channels, (at + SLICE_FRAMES) * channels)
      const slice = new AudioSample({ ...format, data, timestamp: at / PCM_SAMPLE_RATE })
      await source.add(slice).finally(() => slice.close())
    }
    await output.finalize()
  } finally {
    if (output.state !== 'finalized') await output.cancel()
  }
  return trimSegmentFrames(frames, segment)
}

async function encode({ pcm, onProgress }: TranscodeJobInput, aac: AacOutput): Promise<void> {
  registerAacEncoder()
  const segments = planEncoderSegments(frameCountOf(pcm))
  const waiting = [...segments]
  const running: Promise<Uint8Array[]>[] = []
  try {
    for (const { progressEnd } of segments) {
      for (const segment of waiting.splice(0, PARALLEL_SEGMENTS - running.length)) {
        const encoding = encodeSegment(pcm, segment, aac)
        // A failure is thrown when it is this segment's turn.
        encoding.catch(() => {})
        running.push(encoding)
      }
      for (const frame of (await running.shift()) ?? []) await aac.addPacket(frame)
      onProgress(progressEnd)
    }
  } finally {
    await Promise.allSettled(running)
  }
}

/** Encodes with the WebAssembly encoder that ships with the application, several segments at a time. */
export function transcodeWithFallbackEncoder(job: TranscodeJobInput): Promise<TranscodeResult> {
  return writeM4a(job, (aac) => encode(job, aac))
}
