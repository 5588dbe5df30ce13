import { isQuotaError } from '../recording-failure'
import type { AudioPosition } from '../store/new-manifest'
import { blockStart, releaseCaptureLease } from './capture-lease'
import type { Custody } from './custody'
import { type CapturePipeline, type CustodyFlight, positionAt, raiseWatermark } from './flight'

async function closeRun(flight: CustodyFlight & CapturePipeline): Promise<AudioPosition | null> {
  const { run } = flight
  if (run === null) return null
  try {
    const audio = positionAt(flight, await run.drainAndClose())
    raiseWatermark(flight, audio)
    flight.run = null
    return audio
  } catch (error) {
    // On a full disk the worker keeps the last audio until there is room. Any other failure would only repeat.
    if (isQuotaError(error) && run.isAlive()) throw error
    run.stopForDiscard()
    flight.run = null
    return null
  }
}

/**
 * Closes the sources, writes what the pipeline still holds, and gives the capture lease back. Resolves with the final
 * audio, or with null when no pipeline could tell: then the file does.
 */
export function drainCapture(flight: CustodyFlight & CapturePipeline): Promise<AudioPosition | null> {
  flight.drain ??= closeRun(flight).finally(() => {
    flight.drain = null
    releaseCaptureLease(flight)
  })
  return flight.drain
}

/** Frees the session for the next recording. */
export function deactivate(custody: Custody, flight: CustodyFlight): void {
  blockStart(flight, null)
  if (custody.active !== flight) return
  releaseCaptureLease(flight)
  custody.active = null
  custody.apply({ type: 'LOCAL_CAPTURE_RELEASED', recordingId: flight.id })
}
