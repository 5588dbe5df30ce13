import { MICROPHONE_BATCH_MS } from '../limits'
import type { MicrophoneChunk } from './timed-chunk'

/** Joins the device's short chunks, because waking the worker a hundred times a second costs more than its work. */
export function createChunkBatcher(send: (sampleRate: number, samples: Float32Array<ArrayBuffer>) => void) {
  let parts: Float32Array[] = []
  let length = 0
  let rate = 0

  function flush(): void {
    if (length === 0) return
    const joined = new Float32Array(length)
    let offset = 0
    for (const part of parts) {
      joined.set(part, offset)
      offset += part.length
    }
    parts = []
    length = 0
    send(rate, joined)
  }

  return {
    flush,
    push({ sampleRate, samples }: MicrophoneChunk): void {
      if (sampleRate !== rate) flush()
      rate = sampleRate
      parts.push(samples)
      length += samples.length
      if (length * 1000 >= MICROPHONE_BATCH_MS * rate) flush()
    },
  }
}
