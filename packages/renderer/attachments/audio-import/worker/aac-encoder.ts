import { registerAacEncoder } from '@mediabunny/aac-encoder'
import {
  AudioSample,
  AudioSampleSink,
  AudioSampleSource,
  BufferSource,
  BufferTarget,
  canEncodeAudio,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
  Quality,
} from 'mediabunny'
import type { AacEncoding } from '#shared/audio-import/audio-preparation'
import { createProbeSignal, findEncoderLag } from './encoder-lag'

export const AAC_LC = 'mp4a.40.2'
const MAX_DECODED_FRAMES = 16_384

export const qualityOf = ({ bitrate }: AacEncoding) => new Quality({ bitrate, bitrateMode: 'constant' })

/** Makes sure that there is an encoder, ours where the platform has none. Returns its delay in seconds, or null. */
export async function prepareAacEncoder(encoding: AacEncoding): Promise<number | null> {
  const probe = () => probeAacEncoderDelay(encoding).catch(() => null)
  const platformDelay = await probe()
  if (platformDelay !== null) return platformDelay
  registerAacEncoder()
  return probe()
}

async function probeAacEncoderDelay(encoding: AacEncoding): Promise<number> {
  const { sampleRate, numberOfChannels } = encoding
  const canEncode = await canEncodeAudio('aac', {
    sampleRate,
    numberOfChannels,
    quality: qualityOf(encoding),
    fullCodecString: AAC_LC,
  })
  const signal = createProbeSignal()
  const lag = canEncode ? findEncoderLag(signal, await decodeFirstChannel(await encode(signal, encoding))) : null
  if (lag === null) throw new Error('encoder-probe-failed')
  return lag / sampleRate
}

async function encode(signal: Float32Array, encoding: AacEncoding): Promise<ArrayBuffer> {
  const { sampleRate, numberOfChannels } = encoding
  const data = Float32Array.from(
    { length: signal.length * numberOfChannels },
    (_, index) => signal[index % signal.length] ?? 0,
  )
  const sample = new AudioSample({ data, format: 'f32-planar', numberOfChannels, sampleRate, timestamp: 0 })
  const source = new AudioSampleSource({ codec: 'aac', quality: qualityOf(encoding) })
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: false }), target: new BufferTarget() })
  output.addAudioTrack(source)
  try {
    await output.start()
    await source.add(sample)
    await output.finalize()
    return output.target.buffer ?? new ArrayBuffer(0)
  } finally {
    sample.close()
    if (output.state !== 'finalized') await output.cancel()
  }
}

/** From the first packet on, whatever the file's own edit list skips. */
async function decodeFirstChannel(mp4: ArrayBuffer): Promise<Float32Array> {
  const input = new Input({ source: new BufferSource(mp4), formats: [MP4] })
  try {
    const track = await input.getPrimaryAudioTrack()
    if (track === null) throw new Error('encoder-probe-failed')
    const decoded = new Float32Array(MAX_DECODED_FRAMES)
    let length = 0
    for await (const sample of new AudioSampleSink(track).samples(await track.getFirstTimestamp())) {
      // Throws for a sample that does not fit.
      sample.copyTo(decoded.subarray(length), { planeIndex: 0, format: 'f32-planar' })
      length += sample.numberOfFrames
      sample.close()
    }
    return decoded.subarray(0, length)
  } finally {
    input.dispose()
  }
}
