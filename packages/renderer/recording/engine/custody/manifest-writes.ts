import type { RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { MANIFEST_CHECK_INTERVAL_MS, MAX_MANIFEST_CHECKS } from '../limits'
import { errorNameOf, isQuotaError } from '../recording-failure'
import type { Custody } from './custody'
import { computeDirtyTargetPulse } from './dirty-targets'
import { type CustodyFlight, isUnfinished, type ManifestQueue, pendingMemoIds, recordWritten } from './flight'
import { failAndDrain, toCustodyError } from './flight-failure'
import { manifestNeedsWrite, projectManifestForWrite } from './manifest-projection'

/** A lease that was refused is asked for again the next time. */
export function holdWriterLease({ store }: Custody, flight: CustodyFlight & ManifestQueue): Promise<unknown> {
  flight.lease ??= store.acquire(flight.id).catch((error: unknown) => {
    flight.lease = null
    throw error
  })
  return flight.lease
}

export function pulseDirtyTargets(custody: Custody, flight: CustodyFlight & ManifestQueue): void {
  const { record, accepted, pulsedDirty: previousPulsed } = flight
  const { nextPulsed, pulse } = computeDirtyTargetPulse({
    record,
    accepted,
    previousPulsed,
    pendingMemoIds: pendingMemoIds(flight),
  })
  flight.pulsedDirty = nextPulsed
  if (pulse !== null) custody.notifyDirtyTargets(pulse)
}

/** A write that carries only checkpoints of audio and captions is not worth ending a live recording for. */
function isAdvisory(flight: CustodyFlight, { content, interruptions }: RecordingManifestV1): boolean {
  const isLive = flight.run !== null && flight.failure === null && isUnfinished(flight)
  return isLive && content === flight.record.content && interruptions === flight.record.interruptions
}

/** Writes the accepted manifest as it is now. A failure fails the flight and is thrown. */
async function replaceManifest(
  custody: Custody,
  flight: CustodyFlight & ManifestQueue,
  advisoryWhenLive: boolean,
): Promise<void> {
  let timeout: Error | undefined
  flight.manifestPending = true
  custody.notify(flight)
  const mayBeSkipped = () => advisoryWhenLive && isAdvisory(flight, projectManifestForWrite(flight))
  let checks = 0
  const watchdog = setInterval(() => {
    // A busy page or disk may be late with a checkpoint. That is a failure only once something else waits behind it.
    checks = mayBeSkipped() ? 0 : checks + 1
    if (checks < MAX_MANIFEST_CHECKS) return
    clearInterval(watchdog)
    const error = new Error('Recording manifest replacement did not settle')
    timeout = failAndDrain(
      custody,
      flight,
      toCustodyError(custody, flight, error, 'local-manifest', 'local-manifest-timeout'),
    )
  }, MANIFEST_CHECK_INTERVAL_MS)

  try {
    await holdWriterLease(custody, flight)
    const projected = projectManifestForWrite(flight)
    flight.audioCheckpointRequested = false
    await custody.store.write(projected)
    recordWritten(flight, projected)
  } catch (error) {
    if (isQuotaError(error) || !mayBeSkipped()) {
      throw failAndDrain(custody, flight, toCustodyError(custody, flight, error, 'local-manifest'))
    }
    custody.reporter.breadcrumb('local-caption-checkpoint-deferred', {
      recordingId: flight.id,
      errorName: errorNameOf(error),
    })
    return
  } finally {
    clearInterval(watchdog)
    flight.manifestPending = false
    custody.notify(flight)
  }

  pulseDirtyTargets(custody, flight)
  custody.wake.emit(flight)
  if (timeout) throw timeout
}

function enqueue(flight: ManifestQueue, write: () => Promise<void>): Promise<void> {
  const written = flight.writes.then(write)
  // The failure is the flight's now, and the caller of the write sees it as well.
  flight.writes = written.catch(() => {})
  return written
}

/** Resolves once everything accepted so far that can be written is on disk. Writes of one flight never overlap. */
export function writeManifest(custody: Custody, flight: CustodyFlight): Promise<void> {
  return enqueue(flight, () => replaceManifest(custody, flight, false))
}

/** Writes in the background if anything has changed. Changes that arrive during a write share the next one. */
export function scheduleFlush(custody: Custody, flight: CustodyFlight & ManifestQueue): void {
  if (flight.isFlushQueued) return
  flight.isFlushQueued = true
  void enqueue(flight, async () => {
    flight.isFlushQueued = false
    if (manifestNeedsWrite(flight, projectManifestForWrite(flight))) await replaceManifest(custody, flight, true)
  })
}

/** Writes the audio position, too, which is otherwise left to the next change. */
export function requestAudioCheckpoint(custody: Custody, flight: CustodyFlight & ManifestQueue): void {
  flight.audioCheckpointRequested = true
  scheduleFlush(custody, flight)
}
