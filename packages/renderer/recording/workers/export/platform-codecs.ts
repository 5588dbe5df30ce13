import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { AAC_BITRATE } from './transcode-job'

/** The AAC encoders of operating systems do not take 16 kHz. */
export const PLATFORM_SAMPLE_RATE = 3 * PCM_SAMPLE_RATE

/** The worker's own constructors. A platform may lack the decoder. */
export interface PlatformCodecs {
  readonly AudioEncoder: typeof AudioEncoder
  readonly AudioData: typeof AudioData
  readonly AudioDecoder?: typeof AudioDecoder
}

export function platformEncoderConfig(numberOfChannels: number): AudioEncoderConfig {
  return { codec: 'mp4a.40.2', sampleRate: PLATFORM_SAMPLE_RATE, numberOfChannels, bitrate: AAC_BITRATE }
}

export function toPlatformSamples(microseconds: number): number {
  return Math.round((microseconds / 1e6) * PLATFORM_SAMPLE_RATE)
}

/** Hands interleaved samples to the encoder, which copies them. `position` counts the frames before them. */
export function submitBlock(
  codecs: PlatformCodecs,
  encoder: AudioEncoder,
  { data, channels, position }: { data: Int16Array<ArrayBuffer>; channels: number; position: number },
): void {
  const block = new codecs.AudioData({
    data,
    format: 's16',
    sampleRate: PLATFORM_SAMPLE_RATE,
    numberOfChannels: channels,
    numberOfFrames: data.length / channels,
    timestamp: Math.round((position / PLATFORM_SAMPLE_RATE) * 1e6),
  })
  try {
    encoder.encode(block)
  } finally {
    block.close()
  }
}

export function closeCodec(codec: AudioEncoder | AudioDecoder): void {
  if (codec.state !== 'closed') codec.close()
}
