import type { MainLogger } from '#main/lib/logger'
import type { RecordingTakeCallbacks } from '../ports/recording-services'
import { createDurationBudget, type DurationBudget } from './duration-budget'
import { computeAudioRms } from './pcm-loudness'
import { createTakeAudio, type TakeAudio, toRecordedAudioMs } from './take-audio'

const AUDIO_PUBLISH_INTERVAL_MS = 30

export interface TakeCaptureOptions {
  readonly callbacks: RecordingTakeCallbacks
  readonly log: MainLogger
  now(): number
  /** Whether the take still grows, so that its length matters. */
  isGrowing(): boolean
  /** The first usable samples have arrived. */
  onReady(): void
  /** A chunk that was already added to the take's audio. */
  onChunk(chunk: Uint8Array): void
}

/** Accepts a source's audio: only whole samples, only once the source is ready, and only up to the duration limit. */
export interface TakeCapture {
  readonly audio: TakeAudio
  readonly budget: DurationBudget
  isReady(): boolean
  /** From 0 to 1; 0 once the capture is closed. */
  getLevel(): number
  open(): void
  close(): void
  /** Returns true when the level has changed and a new snapshot is due. */
  ingest(base64: string, sourceReady: boolean): boolean
  checkBudget(): void
}

export function createTakeCapture(options: TakeCaptureOptions): TakeCapture {
  const { callbacks, log, now } = options
  const audio = createTakeAudio()
  const budget = createDurationBudget()
  let isOpen = false
  let hasFirstPcm = false
  let isReady = false
  let level = 0
  let publishedAtMs = 0

  function checkBudget(): void {
    const event = isOpen && options.isGrowing() ? budget.check(audio.bytes) : null
    if (event?.type === 'warning') callbacks.onDurationWarning?.(event.remainingSeconds)
    if (event?.type !== 'limit') return
    const { maxDurationSeconds } = event
    const recordedAudioMs = toRecordedAudioMs(audio.bytes)
    log.info('voice-input', 'recording duration limit reached', { maxDurationSeconds, recordedAudioMs })
    callbacks.onDurationLimitReached?.()
  }

  function accept(chunk: Uint8Array): void {
    audio.add(chunk)
    level = Math.min(1, computeAudioRms(chunk))
    options.onChunk(chunk)
  }

  function isPublishDue(): boolean {
    const nowMs = now()
    if (nowMs - publishedAtMs < AUDIO_PUBLISH_INTERVAL_MS) return false
    publishedAtMs = nowMs
    return true
  }

  return {
    audio,
    budget,
    isReady: () => isReady,
    getLevel: () => (isOpen ? level : 0),
    open() {
      isOpen = true
    },
    close() {
      isOpen = false
    },
    ingest(base64, sourceReady) {
      if (!isOpen || budget.isSpent()) return false
      // Copied: small buffers share a pool, and a retained chunk would keep the whole pool alive.
      const pcm = new Uint8Array(Buffer.from(base64, 'base64'))
      if (pcm.length === 0 || pcm.length % 2 !== 0) return false
      if (!hasFirstPcm) callbacks.onFirstPcm?.()
      hasFirstPcm = true
      // Samples from before the device is ready are not part of the take.
      if (!isReady && !sourceReady) return false
      const isFirstReady = !isReady
      isReady = true
      const length = budget.clamp(pcm.length, audio.bytes)
      if (length > 0) accept(pcm.subarray(0, length))
      if (isFirstReady && isOpen) {
        // The listener publishes a snapshot anyway.
        publishedAtMs = now()
        options.onReady()
      }
      checkBudget()
      return !isFirstReady && length > 0 && isOpen && !budget.isSpent() && isPublishDue()
    },
    checkBudget,
  }
}
