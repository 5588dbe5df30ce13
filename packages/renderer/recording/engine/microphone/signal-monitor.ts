import { MICROPHONE_NO_SIGNAL_MS, MICROPHONE_QUIET_MS } from '../limits'
import type { MicrophoneSignal } from '../microphone-status'

const CHECK_INTERVAL_MS = 1000
/** About -46 dB: above the noise of a room, below distant speech. */
const SOUND_PEAK = 0.005

/** Tells whether the microphone hears anything. It also notices an input that stops delivering. */
export function createSignalMonitor(onSignal: (signal: MicrophoneSignal) => void, cancelsSystemEcho: boolean) {
  let timer: ReturnType<typeof setInterval> | undefined
  let signal: MicrophoneSignal = 'unknown'
  let reportedAtMs = Date.now()
  let lastSignalAtMs = 0
  let lastSoundAtMs = 0

  /** A silence that lasts is reported again and again, because its cause can change: a laptop can be closed in it. */
  function report(next: MicrophoneSignal): void {
    if (next === signal && (next === 'active' || Date.now() - reportedAtMs < MICROPHONE_QUIET_MS)) return
    signal = next
    reportedAtMs = Date.now()
    onSignal(next)
  }

  function check(): void {
    if (Date.now() - lastSignalAtMs >= MICROPHONE_NO_SIGNAL_MS) report('no-signal')
    else if (Date.now() - lastSoundAtMs >= MICROPHONE_QUIET_MS) report('quiet')
    else if (signal === 'no-signal') report('unknown')
  }

  return {
    observe(samples: Float32Array): void {
      if (timer === undefined) return
      let peak = 0
      for (const sample of samples) peak = Math.max(peak, Math.abs(sample))
      // The echo canceller outputs digital silence while only the other side speaks.
      if (peak > 0 || cancelsSystemEcho) lastSignalAtMs = Date.now()
      if (peak < SOUND_PEAK) return
      lastSoundAtMs = Date.now()
      report('active')
    },
    setActive(isActive: boolean): void {
      if (isActive === (timer !== undefined)) return
      clearInterval(timer)
      timer = isActive ? setInterval(check, CHECK_INTERVAL_MS) : undefined
      lastSignalAtMs = lastSoundAtMs = Date.now()
      report('unknown')
    },
  }
}
