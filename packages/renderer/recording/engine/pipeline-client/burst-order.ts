import { BYTES_PER_SAMPLE } from '#shared/recording-domain/storage/pcm-geometry'
import type { PcmMessage } from '../../workers/pipeline/pipeline-messages'
import { BURST_GAP_MS, BURST_HOLD_MS, SAMPLES_PER_MS } from '../limits'
import type { SourceName } from '../session/session-state'

function durationMs(message: PcmMessage): number {
  const { byteLength } = message.buffer
  if (message.type === 'pcm-s16') return byteLength / BYTES_PER_SAMPLE / SAMPLES_PER_MS
  return (byteLength / Float32Array.BYTES_PER_ELEMENT / message.sampleRate) * 1000
}

/**
 * A page that was busy receives everything that one source has captured meanwhile before anything of the other. The
 * worker would take the other for stalled and write the two one after the other. So what arrives after such a gap waits
 * for a moment, and is sent in the order of capture.
 */
export function createBurstOrder(send: (message: PcmMessage) => void) {
  let held: { readonly message: PcmMessage; readonly startMs: number }[] = []
  const heldMs = new Map<SourceName, number>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let lastArrivalMs = Infinity

  function release(): void {
    clearTimeout(timer)
    timer = undefined
    const burst = held.sort((one, other) => one.startMs - other.startMs)
    held = []
    heldMs.clear()
    for (const { message } of burst) send(message)
  }

  return {
    push(message: PcmMessage): void {
      const nowMs = performance.now()
      if (nowMs - lastArrivalMs > BURST_GAP_MS) timer ??= setTimeout(release, BURST_HOLD_MS)
      lastArrivalMs = nowMs
      if (timer === undefined) {
        send(message)
        return
      }
      const startMs = heldMs.get(message.source) ?? 0
      heldMs.set(message.source, startMs + durationMs(message))
      held.push({ message, startMs })
    },
    /** Sends what is held, before a message that must not overtake it. The next gap is then an intended one. */
    release(): void {
      release()
      lastArrivalMs = Infinity
    },
  }
}
