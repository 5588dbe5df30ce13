import { RecordingStoreUnavailableError, type StoreUnavailableReason } from '../store/store-errors'
import type { Custody } from './custody'
import type { CaptureLease, CustodyFlight } from './flight'

/** Returns whether the epoch that begins now is still the latest. */
export function beginCaptureEpoch(flight: CaptureLease): () => boolean {
  flight.captureEpoch += 1
  const epoch = flight.captureEpoch
  return () => epoch === flight.captureEpoch
}

/** Null lifts the block. */
export function blockStart(flight: CaptureLease, reason: StoreUnavailableReason | null): void {
  flight.startBlocked = reason
}

/** Returns false when the lease was refused, which blocks the start without failing the flight, or came too late. */
export async function takeCaptureLease(
  custody: Custody,
  flight: CustodyFlight & CaptureLease,
  isCurrent: () => boolean,
): Promise<boolean> {
  if (flight.captureRelease !== null) return true
  const epoch = flight.captureEpoch
  const isWanted = () => epoch === flight.captureEpoch && isCurrent()
  try {
    const release = await custody.store.acquireCapture(flight.id)
    if (isWanted()) flight.captureRelease = release
    else await release()
    return flight.captureRelease === release
  } catch (error) {
    if (!(error instanceof RecordingStoreUnavailableError)) throw error
    if (isWanted()) flight.startBlocked = error.reason
    return false
  }
}

export function releaseCaptureLease(flight: CaptureLease): void {
  beginCaptureEpoch(flight)
  void flight.captureRelease?.()
  flight.captureRelease = null
}
