import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import type { VoiceInputHistoryAudio } from '#shared/ipc/voice-input'

/** What is played now. There is one player for the page, so that one entry plays at a time. */
interface PlayerState {
  readonly entryId: string | null
  readonly status: 'loading' | 'playing' | 'paused' | 'unavailable'
  readonly positionSeconds: number
}

const SILENT: PlayerState = { entryId: null, status: 'paused', positionSeconds: 0 }

export interface HistoryPlayer {
  readonly store: ExternalStore<PlayerState>
  play(entryId: string): Promise<void>
  pause(): void
  /** Goes to a place in the recording, and loads it if need be. */
  seek(entryId: string, positionSeconds: number): Promise<void>
  /** Ends the sound of an entry that is no longer there to be paused. */
  stop(entryId: string): void
  dispose(): void
}

export function createHistoryPlayer(
  loadAudio: (entryId: string) => Promise<VoiceInputHistoryAudio | null>,
): HistoryPlayer {
  const store = createExternalStore<PlayerState>(SILENT)
  const change = (next: Partial<PlayerState>) => store.set({ ...store.get(), ...next })
  let current: HTMLAudioElement | null = null

  function unload(): void {
    if (current === null) return
    const audio = current
    current = null
    audio.pause()
    URL.revokeObjectURL(audio.src)
  }

  function load({ bytes, mimeType }: VoiceInputHistoryAudio): void {
    const audio = new Audio(URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type: mimeType })))
    function follow(event: keyof HTMLMediaElementEventMap, read: () => Partial<PlayerState>): void {
      audio.addEventListener(event, () => {
        if (audio === current) change(read())
      })
    }
    follow('timeupdate', () => ({ positionSeconds: audio.currentTime }))
    follow('play', () => ({ status: 'playing' }))
    follow('pause', () => ({ status: 'paused' }))
    follow('ended', () => ({ positionSeconds: 0 }))
    current = audio
  }

  /** False when the recording is gone, or when another one was asked for meanwhile. */
  async function open(entryId: string): Promise<boolean> {
    const { entryId: openId, status } = store.get()
    if (openId === entryId && status !== 'unavailable') return status !== 'loading'
    unload()
    const loading: PlayerState = { entryId, status: 'loading', positionSeconds: 0 }
    store.set(loading)
    const recording = await loadAudio(entryId).catch(() => null)
    if (store.get() !== loading) return false
    if (recording === null) {
      change({ status: 'unavailable' })
      return false
    }
    load(recording)
    change({ status: 'paused' })
    return true
  }

  function silence(): void {
    unload()
    store.set(SILENT)
  }

  return {
    store,
    async play(entryId) {
      if (!(await open(entryId))) return
      const audio = current
      try {
        await audio?.play()
      } catch {
        // The sound was stopped before it began, or cannot be decoded.
        if (audio === current) change({ status: 'paused' })
      }
    },
    pause: () => current?.pause(),
    async seek(entryId, positionSeconds) {
      if (!(await open(entryId)) || current === null) return
      current.currentTime = positionSeconds
      change({ positionSeconds })
    },
    stop(entryId) {
      if (store.get().entryId === entryId) silence()
    },
    dispose: silence,
  }
}
