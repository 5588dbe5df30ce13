import { registerAacEncoder } from '@mediabunny/aac-encoder'
import { AudioSample, AudioSampleSource, Mp4OutputFormat, NullTarget, Output } from 'mediabunny'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import {
  AAC_BITRATE,
  AAC_FRAME_SAMPLES,
  type AacOutput,
  copyBytes,
  readRanges,
  type TranscodeJobInput,
  type TranscodeResult,
  writeM4a,
} from './transcode-job'

/** The encoder moves its whole input buffer after every frame, so it is given little at a time. */
const SLICE_FRAMES = 8 * AAC_FRAME_SAMPLES

async function encode({ pcm, onProgress }: TranscodeJobInput, aac: AacOutput): Promise<void> {
  registerAacEncoder()
  const frames: Uint8Array[] = []
  const source = new AudioSampleSource({
    codec: 'aac',
    bitrate: AAC_BITRATE,
    onEncodedPacket({ data }, metadata) {
      frames.push(data)
      const description = metadata?.decoderConfig?.description
      if (description === undefined) return
      const audioSpecificConfig = copyBytes(description)
      aac.begin({ sampleRate: PCM_SAMPLE_RATE, audioSpecificConfig, primingSamples: AAC_FRAME_SAMPLES })
    },
  })
  // The encoder runs only inside an output. That file is thrown away, because it pads the end of the audio.
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'fragmented' }), target: new NullTarget() })
  output.addAudioTrack(source)

  async function passFramesOn(): Promise<void> {
    for (const frame of frames.splice(0)) await aac.addPacket(frame)
  }

  const format = { format: 's16', numberOfChannels: pcm.channels, sampleRate: PCM_SAMPLE_RATE } as const
  let position = 0
  try {
    await output.start()
    for await (const { samples, progress } of readRanges(pcm)) {
      for (let start = 0; start < samples.length; start += SLICE_FRAMES * pcm.channels) {
        const data = samples.slice(start, start + SLICE_FRAMES * pcm.channels)
        const slice = new AudioSample({ ...format, data, timestamp: position / PCM_SAMPLE_RATE })
        position += slice.numberOfFrames
        await source.add(slice).finally(() => slice.close())
      }
      await passFramesOn()
      onProgress(progress)
    }
    await output.finalize()
    await passFramesOn()
  } finally {
    if (output.state !== 'finalized') await output.cancel()
  }
}

/** Encodes with the WebAssembly encoder that ships with the application. It is one stream, so there are no seams. */
export function transcodeWithFallbackEncoder(job: TranscodeJobInput): Promise<TranscodeResult> {
  return writeM4a(job, (aac) => encode(job, aac))
}
