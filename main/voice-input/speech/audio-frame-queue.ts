/** 200 ms of 16 kHz 16-bit mono PCM. */
export const PCM_FRAME_BYTES = 6400
const MAX_QUEUED_AUDIO_BYTES = 512 * 1024

/** Cuts a take's PCM into whole frames and keeps them until the socket takes them. */
export interface AudioFrameQueue {
  /** The whole frames that are complete with this audio; the rest waits for more. */
  cut(pcm: Uint8Array): Uint8Array[]
  /** What is left of the audio at its end, shorter than a frame. */
  cutRest(): Uint8Array
  /** False when the queue is full. */
  push(frame: Uint8Array): boolean
  next(): Uint8Array | undefined
  isEmpty(): boolean
  clear(): void
}

export function createAudioFrameQueue(): AudioFrameQueue {
  let frames: Uint8Array[] = []
  let queuedBytes = 0
  let rest = new Uint8Array(0)

  function cutRest(): Uint8Array {
    const last = rest
    rest = new Uint8Array(0)
    return last
  }

  return {
    cut(pcm) {
      const audio = new Uint8Array(rest.length + pcm.length)
      audio.set(rest)
      audio.set(pcm, rest.length)
      const count = Math.floor(audio.length / PCM_FRAME_BYTES)
      rest = audio.slice(count * PCM_FRAME_BYTES)
      return Array.from({ length: count }, (_, index) =>
        audio.subarray(index * PCM_FRAME_BYTES, (index + 1) * PCM_FRAME_BYTES),
      )
    },
    cutRest,
    push(frame) {
      if (queuedBytes + frame.length > MAX_QUEUED_AUDIO_BYTES) return false
      frames.push(frame)
      queuedBytes += frame.length
      return true
    },
    next() {
      const frame = frames.shift()
      queuedBytes -= frame?.length ?? 0
      return frame
    },
    isEmpty: () => frames.length === 0,
    clear() {
      frames = []
      queuedBytes = 0
      cutRest()
    },
  }
}
