export interface RingLogEntry {
  readonly level: 'debug' | 'info' | 'warn' | 'error'
  readonly event: string
  readonly message: string
}

export interface RingClientOptions {
  readonly connectMaxAttempts: number
  /** The limit of each attempt. */
  readonly connectTimeoutMs: number
  /** The pause between connecting and the first command. */
  readonly discoverDelayMs: number
  /** How many audio packets may be held back to reorder them. The simulated radio delivers them in order. */
  readonly audioMaxBuffered: number
  /** The screen size for the ring's pointer mode, which is not simulated. */
  readonly hidWidth?: number
  readonly hidHeight?: number
  readonly logger?: (entry: RingLogEntry) => void
}
