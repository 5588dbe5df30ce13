import { DEVICE_HANDOVER_TIMEOUT_MS } from '../limits'
import { type HandoverState, stepDeviceHandover } from './device-handover'
import { chunkEndUs, isTimedChunk, type MicrophoneChunk } from './timed-chunk'

interface Handover<Input> {
  readonly candidate: Input
  state: HandoverState
  finish(): void
}

/** Passes on the chunks of one input at a time, and switches between inputs without a gap where timestamps allow. */
export function createChunkRouter<Input>(emit: (chunk: MicrophoneChunk) => void) {
  let current: Input | null = null
  let currentEndUs: number | null = null
  let handover: Handover<Input> | null = null

  function forward(chunk: MicrophoneChunk): void {
    currentEndUs = isTimedChunk(chunk) ? chunkEndUs(chunk) : null
    emit(chunk)
  }

  function step(running: Handover<Input>, role: 'current' | 'candidate', chunk: MicrophoneChunk): void {
    try {
      if (!isTimedChunk(chunk)) throw new Error('Microphone capture timestamp is unavailable')
      const { state, output, ready } = stepDeviceHandover(running.state, role, chunk)
      running.state = state
      output.forEach(forward)
      if (ready) running.finish()
    } catch {
      // The two clocks do not agree. Switching at once loses a few milliseconds at most.
      running.finish()
    }
  }

  function select(input: Input | null): void {
    handover?.finish()
    current = input
    currentEndUs = null
  }

  return {
    select,

    /** Resolves once the previous input is no longer needed. */
    handOverTo(candidate: Input): Promise<void> {
      handover?.finish()
      const boundaryUs = currentEndUs
      if (boundaryUs === null) return Promise.resolve(select(candidate))
      return new Promise((resolve) => {
        const running: Handover<Input> = {
          candidate,
          state: { boundaryUs, currentEndUs: boundaryUs, candidateEndUs: null, retained: [], prepared: [] },
          finish() {
            clearTimeout(timer)
            handover = null
            current = candidate
            const { prepared, retained } = running.state
            for (const chunk of prepared.length > 0 ? prepared : retained) forward(chunk)
            resolve()
          },
        }
        const timer = setTimeout(running.finish, DEVICE_HANDOVER_TIMEOUT_MS)
        handover = running
      })
    },

    push(input: Input, chunk: MicrophoneChunk): void {
      if (handover !== null && input === handover.candidate) step(handover, 'candidate', chunk)
      else if (handover !== null && input === current) step(handover, 'current', chunk)
      else if (input === current) forward(chunk)
    },
  }
}
