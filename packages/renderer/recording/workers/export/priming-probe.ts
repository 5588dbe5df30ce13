import {
  closeCodec,
  type PlatformCodecs,
  platformEncoderConfig,
  submitBlock,
  toPlatformSamples,
} from './platform-codecs'

const REFERENCE_LENGTH = 512
const REFERENCE_OFFSET = 2048
const REFERENCE_SCALE = 24_000
const BLOCK_FRAMES = 12_288
const MAX_LAG = 4096
const MIN_CORRELATION = 0.7
const MIN_ENERGY = 1e-6

/** A rising tone that fades in and out: it survives the encoding, and resembles itself at no other lag. */
const REFERENCE = Float32Array.from({ length: REFERENCE_LENGTH }, (_, index) => {
  const part = index / REFERENCE_LENGTH
  return Math.sin(Math.PI * part) * Math.sin(2 * Math.PI * (4 * part + 30 * part ** 2))
})

const dot = (a: Float32Array, b: Float32Array) => a.reduce((sum, value, index) => sum + value * (b[index] ?? 0), 0)

function findLag(decoded: Float32Array): number | null {
  const referenceEnergy = dot(REFERENCE, REFERENCE)
  const lastLag = Math.min(MAX_LAG, decoded.length - REFERENCE_OFFSET - REFERENCE_LENGTH)
  let best = { lag: 0, correlation: 0 }
  for (let lag = 0; lag <= lastLag; lag += 1) {
    const window = decoded.subarray(REFERENCE_OFFSET + lag, REFERENCE_OFFSET + lag + REFERENCE_LENGTH)
    const energy = dot(window, window)
    const correlation = energy > MIN_ENERGY ? dot(REFERENCE, window) / Math.sqrt(referenceEnergy * energy) : 0
    if (correlation > best.correlation) best = { lag, correlation }
  }
  return best.correlation >= MIN_CORRELATION ? best.lag : null
}

async function encodeReference(codecs: PlatformCodecs, channels: number) {
  const sampleAt = (index: number) => REFERENCE[Math.floor(index / channels) - REFERENCE_OFFSET] ?? 0
  const data = Int16Array.from({ length: BLOCK_FRAMES * channels }, (_, at) =>
    Math.round(sampleAt(at) * REFERENCE_SCALE),
  )
  const chunks: EncodedAudioChunk[] = []
  let config: AudioDecoderConfig | undefined
  const encoder = new codecs.AudioEncoder({
    output(chunk, metadata) {
      chunks.push(chunk)
      config ??= metadata?.decoderConfig
    },
    // The flush fails with it.
    error() {},
  })
  try {
    encoder.configure(platformEncoderConfig(channels))
    submitBlock(codecs, encoder, { data, channels, position: 0 })
    await encoder.flush()
    return { chunks, config: config ?? platformEncoderConfig(channels) }
  } finally {
    closeCodec(encoder)
  }
}

async function decodeFirstChannel(
  Decoder: typeof AudioDecoder,
  chunks: EncodedAudioChunk[],
  config: AudioDecoderConfig,
) {
  const samples: number[] = []
  const decoder = new Decoder({
    output(block) {
      const plane = new Float32Array(block.numberOfFrames)
      block.copyTo(plane, { planeIndex: 0, format: 'f32-planar' })
      block.close()
      samples.push(...plane)
    },
    // The flush fails with it.
    error() {},
  })
  try {
    decoder.configure(config)
    for (const chunk of chunks) decoder.decode(chunk)
    await decoder.flush()
    return Float32Array.from(samples)
  } finally {
    closeCodec(decoder)
  }
}

/** Measures how many samples the platform's encoder puts in front of the audio. Null when that cannot be done. */
export async function probeEncoderPriming(codecs: PlatformCodecs, channels: number): Promise<number | null> {
  try {
    const { chunks, config } = await encodeReference(codecs, channels)
    const [first] = chunks
    if (first === undefined) return null
    if (first.timestamp < 0) return toPlatformSamples(-first.timestamp)
    return codecs.AudioDecoder ? findLag(await decodeFirstChannel(codecs.AudioDecoder, chunks, config)) : null
  } catch {
    // This is also how a platform says that it has no AAC encoder.
    return null
  }
}
