/*
 * Reduces a recording snapshot to the facts that the notice resolver reads. Some fields are
 * copied, the others are narrowed to flags or faults.
 */
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import { durationLimitStage, hasExportableAudio, isContentConfirmed } from '../engine/snapshot-rules'

/**
 * Derived from the function, so a new fact is added in one place and the test's baseline must then
 * supply it.
 */
export type RecordingNoticeSlice = ReturnType<typeof buildRecordingNoticeSlice>

/** The facts that notices depend on, so that they are not resolved again with every stored frame. */
export function buildRecordingNoticeSlice(snapshot: LocalRecordingSnapshot) {
  const { sealed, phase, pauseReason, startBlocked, failureCode, failureFault, publicationIssue } = snapshot
  // Only the first failed asset in property order is used. One is enough to raise the notice, and
  // its fault becomes the reference shown.
  const failedAsset = Object.values(snapshot.assetStatus).find(({ status }) => status === 'failed')
  // Counts become flags to keep the values steady: 48000 and 96000 confirmed samples both give
  // `hasConfirmedSamples: true`, so a growing recording does not look like a change.
  return {
    ...{ sealed, phase, pauseReason, startBlocked, failureCode, failureFault, publicationIssue },
    hasAbandon: snapshot.abandon !== null,
    retentionFault: snapshot.retentionIssue?.fault,
    durationLimitStage: durationLimitStage(snapshot),
    isWaitingForNetwork: snapshot.publicationProgress?.state === 'waiting-for-network',
    publicationConfirmed: isContentConfirmed(snapshot),
    captionOffline: snapshot.captions.isOffline,
    hasConfirmedSamples: snapshot.confirmedSampleCount > 0,
    hasExportableAudio: hasExportableAudio(snapshot),
    hasFailedAsset: failedAsset !== undefined,
    failedAssetFault: failedAsset?.fault,
  }
}
