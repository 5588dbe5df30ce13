import { assertContinues, chunkEndUs, sliceChunkToWindow, type TimedChunk } from './timed-chunk'

/** A switch from one capture to another at a moment in capture time, so that nothing is lost or heard twice. */
export interface HandoverState {
  readonly boundaryUs: number
  readonly currentEndUs: number
  readonly candidateEndUs: number | null
  /** The current capture's audio after the boundary, in case the candidate is given up. */
  readonly retained: readonly TimedChunk[]
  /** The candidate's audio after the boundary. */
  readonly prepared: readonly TimedChunk[]
}

export interface HandoverStep {
  readonly state: HandoverState
  readonly output: readonly TimedChunk[]
  /** The current capture has reached the boundary and the candidate has audio after it. */
  readonly ready: boolean
}

const listOf = (chunk: TimedChunk | null) => (chunk === null ? [] : [chunk])

export function stepDeviceHandover(
  state: HandoverState,
  role: 'current' | 'candidate',
  chunk: TimedChunk,
): HandoverStep {
  const isCurrent = role === 'current'
  assertContinues(chunk, isCurrent ? state.currentEndUs : state.candidateEndUs)
  const after = listOf(sliceChunkToWindow(chunk, state.boundaryUs, Infinity))
  const next = isCurrent
    ? { ...state, currentEndUs: chunkEndUs(chunk), retained: [...state.retained, ...after] }
    : { ...state, candidateEndUs: chunkEndUs(chunk), prepared: [...state.prepared, ...after] }
  return {
    state: next,
    output: isCurrent ? listOf(sliceChunkToWindow(chunk, -Infinity, state.boundaryUs)) : [],
    ready: next.currentEndUs >= next.boundaryUs && next.prepared.length > 0,
  }
}
