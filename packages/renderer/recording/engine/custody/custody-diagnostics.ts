import { isSuspensionPause } from '../phase-rules'
import { isSelectableRecording } from '../snapshot-rules'
import type { Custody } from './custody'
import type { CustodyFlight } from './flight'
import { projectLocalRecordingSnapshot } from './snapshot'

function describe(custody: Custody, flight: CustodyFlight) {
  const { record, accepted, publicationIssue, retentionIssue } = flight
  const { phase, sealed, interrupted, confirmedSampleCount, failureCode, failureFault } = projectLocalRecordingSnapshot(
    custody,
    flight,
  )
  return {
    recordingId: flight.id,
    active: custody.active === flight,
    phase,
    sealed,
    interrupted,
    durableSampleCount: confirmedSampleCount,
    manifestSampleCount: record.audio.sampleCount,
    sampleWatermarkDelta: confirmedSampleCount - record.audio.sampleCount,
    flushedSampleCount: flight.durableAudio.sampleCount,
    contentRevision: accepted.content.revision,
    durableContentRevision: record.content.revision,
    sealedContentRevision: accepted.sealedContent?.revision ?? null,
    manifestPending: flight.manifestPending,
    startBlocked: flight.startBlocked,
    stopping: flight.stopping !== null,
    draining: flight.drain !== null,
    drainStage: flight.run?.stage() ?? null,
    abandonStatus: accepted.abandon?.cleared ? 'cleared' : (accepted.abandon?.status ?? null),
    failureCode,
    fault: failureFault,
    publicationState: flight.publicationProgress?.state ?? null,
    publicationIssue: publicationIssue && { code: publicationIssue.reason, fault: publicationIssue.fault },
    retentionIssue: retentionIssue && { code: 'retention-failed', fault: retentionIssue.fault },
  }
}

/** The flights that still have something to do, oldest first. Counts and states only, never content. */
export function describeCustody(custody: Custody, loadingFlightCount: number) {
  const { phase } = custody.session.read()
  const isListed = (flight: CustodyFlight) =>
    custody.active === flight ||
    flight.record.abandon?.cleared === false ||
    isSelectableRecording(projectLocalRecordingSnapshot(custody, flight))
  return {
    localLeaveFrozen: custody.leave !== null,
    localLeavePending: Boolean(custody.leave?.pending),
    systemSuspended: phase.kind === 'paused' && isSuspensionPause(phase.pauseReason),
    activeRecordingId: custody.active?.id ?? null,
    loadingFlightCount,
    totalLoadedFlightCount: custody.flights.size,
    flights: [...custody.flights.values()]
      .filter(isListed)
      .sort((a, b) => a.record.createdAt - b.record.createdAt || a.id.localeCompare(b.id))
      .map((flight) => describe(custody, flight)),
  }
}
