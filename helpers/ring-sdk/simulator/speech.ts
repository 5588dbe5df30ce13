import { readFileSync } from 'node:fs'
import { setTimeout as delay } from 'node:timers/promises'
import { wavToPcm } from '#shared/audio/wav'
import { RING_AUDIO_PACKET_MS, RING_AUDIO_SAMPLE_RATE } from '#shared/ring-domain/ring-events'
import { type SimulatedRing, sendFromRing } from './simulated-ring'

const PACKET_SAMPLES = (RING_AUDIO_SAMPLE_RATE * RING_AUDIO_PACKET_MS) / 1000
const FORMAT_CHUNK_BYTES = 24

/** Reads a WAV file with 16-bit samples as the ring's microphone would hear it: mono, at 8 kHz. */
export function readSpeech(file: string): Int16Array {
  const wav = readFileSync(file)
  const pcm = wavToPcm(wav)
  const format = wav.indexOf('fmt ')
  const refusal = new Error('not a WAV file with 16-bit samples at 8 kHz or more')
  if (pcm === null || format < 0 || format + FORMAT_CHUNK_BYTES > wav.length) throw refusal
  const channels = wav.readUInt16LE(format + 10)
  const framesPerSample = wav.readUInt32LE(format + 12) / RING_AUDIO_SAMPLE_RATE
  if (channels === 0 || framesPerSample < 1 || wav.readUInt16LE(format + 22) !== 16) throw refusal

  const input = new DataView(pcm.buffer, pcm.byteOffset, pcm.byteLength)
  const frames = Math.floor(pcm.length / 2 / channels)
  return Int16Array.from({ length: Math.floor(frames / framesPerSample) }, (_, index) => {
    const start = Math.floor(index * framesPerSample) * channels
    const end = Math.floor((index + 1) * framesPerSample) * channels
    let sum = 0
    for (let sample = start; sample < end; sample++) sum += input.getInt16(sample * 2, true)
    return Math.round(sum / (end - start))
  })
}

/** Sends the samples in real time, in place of any that are playing. Returns whether it reached their end. */
export async function streamSpeech(ring: SimulatedRing, samples: Int16Array): Promise<boolean> {
  ring.speech?.abort()
  const speech = new AbortController()
  ring.speech = speech
  const startedAtMs = performance.now()

  for (let index = 0; index * PACKET_SAMPLES < samples.length; index++) {
    await delay(Math.max(0, startedAtMs + (index + 1) * RING_AUDIO_PACKET_MS - performance.now()))
    if (speech.signal.aborted) break
    const packet = new Int16Array(PACKET_SAMPLES)
    packet.set(samples.subarray(index * PACKET_SAMPLES, (index + 1) * PACKET_SAMPLES))
    const seq = ring.nextAudioSeq++
    if (ring.packetsToLose > 0) ring.packetsToLose -= 1
    else sendFromRing(ring, { type: 'audio', seq, channels: 1, pcm: [...packet] })
  }

  if (ring.speech === speech) ring.speech = null
  return !speech.signal.aborted
}
