import type { VoiceInputAudioSource } from '#main/voice-input/ports/recording-services'

const CHUNK_MS = 30
const CHUNK_BYTES = CHUNK_MS * 32

export interface RecordedSourceOptions {
  readonly pcm: Uint8Array
  /** The playback speed factor. */
  readonly speed?: number
  onChunk(base64: string): void
  onEnd(): void
}

/** Plays recorded PCM in real time, like a microphone. */
export function createRecordedSource({ pcm, speed = 1, onChunk, onEnd }: RecordedSourceOptions): VoiceInputAudioSource {
  let offset = 0
  let startedAtMs = 0
  let timer: NodeJS.Timeout | undefined

  function speak(): void {
    // Timers are late under load; the pace of the speech is kept anyway.
    const dueBytes = Math.floor(((performance.now() - startedAtMs) * speed) / CHUNK_MS) * CHUNK_BYTES
    for (; offset < Math.min(dueBytes, pcm.length); offset += CHUNK_BYTES) {
      onChunk(Buffer.from(pcm.subarray(offset, offset + CHUNK_BYTES)).toString('base64'))
    }
    if (offset >= pcm.length) onEnd()
  }

  return {
    kind: 'microphone',
    requiresMicrophonePermission: false,
    isRunning: () => true,
    async startRecording() {
      startedAtMs = performance.now()
      timer = setInterval(speak, CHUNK_MS / speed)
    },
    async stopRecording() {
      clearInterval(timer)
      return undefined
    },
  }
}
