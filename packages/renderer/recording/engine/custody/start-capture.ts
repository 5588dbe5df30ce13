import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import { isStableUidOwner, type RecordingOwner, sameVaultOwner } from '#shared/recording-domain/storage/vault-owner'
import { canStartCapture } from '../phase-rules'
import { errorNameOf, isResumableFailureCode } from '../recording-failure'
import { createManifest } from '../store/new-manifest'
import { blockStart } from './capture-lease'
import { type Custody, phaseOf } from './custody'
import {
  type CustodyFlight,
  confirmedAudio,
  createFlight,
  hasReachedDurationLimit,
  isSealed,
  isUnfinished,
} from './flight'
import { clearFailure, failFlight } from './flight-failure'
import { openStorage } from './open-storage'
import { drainCapture } from './release-capture'

export interface StartRequest {
  readonly owner: RecordingOwner
  readonly channels: PcmChannels
}

export function flightsOf(custody: Custody, owner: RecordingOwner): CustodyFlight[] {
  return [...custody.flights.values()].filter(({ record }) => sameVaultOwner(record.owner, owner))
}

function activate(custody: Custody, flight: CustodyFlight): void {
  custody.active = flight
  custody.apply({ type: 'LOCAL_CAPTURE_STARTED', recordingId: flight.id })
  custody.wake.emit(flight)
}

function canCaptureMore(custody: Custody, flight: CustodyFlight): boolean {
  return custody.leave === null && isUnfinished(flight) && !hasReachedDurationLimit(flight)
}

const isRunning = (custody: Custody, flight: CustodyFlight) => custody.active === flight && phaseOf(custody) !== 'error'

/** Opens storage and sources afresh, after whatever is left of the previous pipeline has been closed. */
async function restartCapture(custody: Custody, flight: CustodyFlight): Promise<void> {
  try {
    await drainCapture(flight)
  } catch (error) {
    custody.reporter.breadcrumb('local-resume-drain-failed', { recordingId: flight.id, errorName: errorNameOf(error) })
    failFlight(custody, flight, error)
    return
  }
  if (!canCaptureMore(custody, flight) || isRunning(custody, flight)) return
  clearFailure(custody, flight)
  blockStart(flight, phaseOf(custody) === 'idle' ? null : 'in-use')
  if (flight.startBlocked === null && canStartCapture(custody.session.read())) activate(custody, flight)
  custody.notify(flight)
}

/** Continues a recording that is paused, interrupted or blocked, or whose sources have failed. */
export function resumeRecording(custody: Custody, flight: CustodyFlight): void {
  if (!canCaptureMore(custody, flight) || (flight.failure && !isResumableFailureCode(flight.failure.code))) return
  if (!isRunning(custody, flight)) void restartCapture(custody, flight)
  else if (phaseOf(custody) === 'paused') custody.apply({ type: 'resume' })
  else if (flight.startBlocked !== null) void openStorage(custody, flight)
}

/** Starts again a recording that never captured a sample, whatever it failed of. */
export function retryStart(custody: Custody, flight: CustodyFlight): void {
  if (!canCaptureMore(custody, flight) || flight.manifestPending || confirmedAudio(flight).sampleCount > 0) return
  if (flight.failure !== null) clearFailure(custody, flight)
  resumeRecording(custody, flight)
}

/** Never creates a second recording while the owner has an unfinished one: that one is returned instead. */
export function startLocalRecording(custody: Custody, { owner, channels }: StartRequest): CustodyFlight {
  if (custody.leave !== null) throw new Error('Recording input is frozen for document leave')
  if (custody.active && !sameVaultOwner(custody.active.record.owner, owner)) {
    throw new Error('Another owner has an active recording')
  }
  const existing =
    custody.active ?? flightsOf(custody, owner).find((flight) => !isSealed(flight) && !flight.accepted.abandon)
  if (existing) {
    if (existing.startBlocked !== null || existing.failure !== null) resumeRecording(custody, existing)
    else if (existing !== custody.active) retryStart(custody, existing)
    return existing
  }

  if (phaseOf(custody) !== 'idle') throw new Error('Another recording already owns capture')
  if (!canStartCapture(custody.session.read())) throw new Error('Recording capture is not prepared')
  if (!isStableUidOwner(owner)) throw new Error('Recording owner is not prepared')

  const recordingId = `local-${crypto.randomUUID()}`
  const flight = createFlight(createManifest({ recordingId, owner, channels, createdAtMs: Date.now() }))
  custody.flights.set(recordingId, flight)
  custody.reporter.breadcrumb('local-recording-started', { recordingId, channels })
  activate(custody, flight)
  custody.recordingsChanged.emit()
  return flight
}
