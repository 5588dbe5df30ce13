import { getPlatform } from '#renderer/foundation/platform/platform'
import { getCurrentRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { registerPageWork } from '#renderer/shell/leave/page-work'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import type { RecordingVaultClient } from '../../vault/vault-client'
import type { LocalCustodyCoordinator } from '../custody/coordinator'
import type { LeaveResult } from '../custody/custody'
import { isActivePhase, isTrackPhase, keepsAwake } from '../phase-rules'
import type { RecordingPipelineClient } from '../pipeline-client/pipeline-client'
import type { CaptureBridge } from '../pipeline-client/system-audio-capture'
import { isQuotaError } from '../recording-failure'
import { toRecordingStorageErrorCode } from '../store/store-errors'
import { createCaptureFlagReporter } from './capture-flags'

// These connections last as long as the page.

/** Keeps the machine awake while recording, and pauses the recording when it sleeps or is locked all the same. */
export function followPower(
  session: LocalCustodyCoordinator,
  pipeline: RecordingPipelineClient,
  bridge: CaptureBridge,
): void {
  const { system } = getPlatform()
  const active = createCaptureFlagReporter(bridge.reportActive)
  const awake = createCaptureFlagReporter(bridge.setPreventSleep)

  function reportFlags(): void {
    const { phase } = session.getSnapshot()
    active.report(isActivePhase(phase))
    awake.report(keepsAwake(phase))
  }

  // The core drops every claim on a suspension.
  function claimAgain(): void {
    awake.invalidate()
    awake.report(keepsAwake(session.getSnapshot().phase))
  }

  reportFlags()
  session.subscribe(reportFlags)
  system.onSuspended(({ reason }) => {
    session.signal({ type: 'SYSTEM_SUSPENDED', reason })
    claimAgain()
  })
  system.onResumed(() => {
    claimAgain()
    void pipeline.checkCaptureHealth()
  })
}

/** Asks before a quit, reload or sign-out ends a running recording, and then seals it. */
export function joinLeaveProtocol(session: LocalCustodyCoordinator): void {
  let lastLeave: LeaveResult = { kind: 'ready' }
  registerPageWork({
    holdsWork: session.isLeaveProtected,
    question: () => (isTrackPhase(session.getSnapshot().phase) ? 'recording' : null),
    async save() {
      lastLeave = await session.prepareLocalLeave()
      return lastLeave.kind === 'ready'
    },
    isDiskFull: () => lastLeave.kind === 'blocked' && isQuotaError(lastLeave.error),
    resume: session.resumeAfterLeave,
  })
}

/** Another window can discard a recording only through the page that holds its writer lease. */
export function answerDiscardRequests(session: LocalCustodyCoordinator, vault: RecordingVaultClient): void {
  async function discard(recordingId: string): Promise<VaultResult> {
    const owner = getCurrentRecoveryOwner()
    try {
      const recording = owner && (await session.restoreLocalRecording(recordingId, owner))
      if (!recording) return vaultErr('ownership-mismatch')
      await recording.abandon()
      return vaultOk()
    } catch (error) {
      return vaultErr(toRecordingStorageErrorCode(error))
    }
  }
  vault.onDiscardRequest(({ requestId, recordingId }) => {
    void discard(recordingId).then((result) => vault.replyDiscard(requestId, result))
  })
}
