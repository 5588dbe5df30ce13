export type RecordingBoundary = 'none' | 'startTimeout' | 'finished' | 'finishedByIdle'

export interface GestureRecordingOptions {
  readonly startKeyCode: number
  /** How long a recording that a key began waits for audio. */
  readonly startTimeoutMs: number
  /** How long after a finish, or after the audio that follows it, the recording ends. */
  readonly finishTailMs: number
  readonly idleTimeoutMs: number
}

/** Judges where a recording begins and ends. It has no timer: its owner passes monotonic times and polls. */
export class GestureRecordingSession {
  isArmed = false
  lastAudioAt: number | null = null
  private readonly options: GestureRecordingOptions
  private startedAt: number | null = null
  private finishAt: number | null = null

  constructor(options: GestureRecordingOptions) {
    this.options = options
  }

  arm(): void {
    this.isArmed = true
  }

  /** No further recording begins. One that is running still ends normally. */
  disarm(): void {
    this.isArmed = false
  }

  resetRecording(): void {
    this.startedAt = null
    this.lastAudioAt = null
    this.finishAt = null
  }

  onKey(keyCode: number, atMs: number): 'started' | 'ignored' {
    if (!this.isArmed || keyCode !== this.options.startKeyCode || this.startedAt !== null) return 'ignored'
    this.startedAt = atMs
    return 'started'
  }

  onAudio(atMs: number): 'recording' | 'ignored' {
    if (!this.isArmed && this.startedAt === null) return 'ignored'
    // A finish long before the first audio belonged to the gesture, not to the speech.
    const isEarlyFinish = this.lastAudioAt === null && atMs - (this.finishAt ?? atMs) > this.options.finishTailMs
    if (isEarlyFinish) this.finishAt = null
    this.startedAt ??= atMs
    this.lastAudioAt = atMs
    return 'recording'
  }

  /** Returns whether the recording has audio. */
  onTouchAudioFinish(atMs: number): boolean {
    if (this.startedAt !== null) this.finishAt ??= atMs
    return this.lastAudioAt !== null
  }

  poll(nowMs: number): RecordingBoundary {
    const { startedAt, lastAudioAt, finishAt, options } = this
    if (startedAt === null) return 'none'
    if (lastAudioAt === null) return nowMs >= startedAt + options.startTimeoutMs ? 'startTimeout' : 'none'
    if (finishAt !== null && nowMs >= Math.max(lastAudioAt, finishAt) + options.finishTailMs) return 'finished'
    return nowMs >= lastAudioAt + options.idleTimeoutMs ? 'finishedByIdle' : 'none'
  }
}
