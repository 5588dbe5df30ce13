/*
 * Checks which notice wins and which actions it offers, one table row per situation. Each row
 * states only how it differs from a healthy live recording, and the differences are laid over the
 * two baselines before `resolveRecordingNotice` runs. Several rows set two problems at once to pin
 * down the order of precedence, for example a full disk with the lid closed. Variants, faults and
 * placement are not compared.
 */
import { expect, test } from 'vitest'
import type { RecordingFailureCode } from '../engine/recording-failure'
import type { SourceTracks } from '../engine/session/session-state'
import type { RecordingNoticeSlice } from './notice-slice'
import { type RecordingNoticeContext, resolveRecordingNotice } from './resolve-notice'

const fault = { traceId: 't', eventId: 'e', attempt: 1 }

/**
 * A running recording with confirmed, exportable audio and no trouble. The first row of the table
 * proves that it yields no notice, so whatever another row yields comes from that row's own
 * changes.
 */
const SLICE: RecordingNoticeSlice = {
  ...{ sealed: false, phase: 'recording', pauseReason: null, startBlocked: null, durationLimitStage: null },
  ...{ failureCode: null, failureFault: null, hasFailedAsset: false, failedAssetFault: undefined },
  ...{ hasAbandon: false, retentionFault: undefined, hasConfirmedSamples: true, hasExportableAudio: true },
  ...{ publicationIssue: null, isWaitingForNetwork: false, publicationConfirmed: false, captionOffline: false },
}

/**
 * `slice` is left out because the test supplies it separately. The baseline session has a live
 * microphone and no system audio track.
 */
const CONTEXT: Omit<RecordingNoticeContext, 'slice'> = {
  pageState: { kind: 'idle' },
  domainPhase: { kind: 'recording', tracks: { microphone: { status: 'live' } } },
  ...{
    isStorageUnavailable: false,
    isBrowser: false,
    isStartGateOpen: true,
    hasReadOnlyBackup: false,
    online: true,
    guidance: null,
  },
  ...{ micPermission: 'granted', canOpenSystemSettings: true, microphoneLidClosed: false, hasMicrophone: true },
  ...{ micSignal: 'active', micSwitch: 'idle' },
}

/**
 * Phase 'error' is neither recording nor paused, so the recording does not count as live. With the
 * baseline's confirmed samples it still counts as started, which is why this alone gives the
 * notices for a later failure.
 */
const failed = (failureCode: RecordingFailureCode) => ({ phase: 'error', failureCode }) as const
/**
 * Added to a failed slice, it makes the recording unstarted: the same 'mic-device-lost' then gives
 * 'no-device' in place of 'mic-dead'.
 */
const NO_AUDIO = { hasConfirmedSamples: false, hasExportableAudio: false }
const SEALED = { phase: 'sealed', sealed: true } as const
/**
 * Sealed and refused. A row that also goes offline still expects 'sync-blocked', so an issue
 * outranks a missing network.
 */
const ISSUE = { ...SEALED, publicationIssue: { reason: 'rejected', fault } } as const

/**
 * The slice keeps its healthy phase while one source fails, as when the other source carries the
 * recording on.
 */
function lost(source: keyof SourceTracks, code: RecordingFailureCode): Partial<RecordingNoticeContext> {
  const track = { status: 'failed', error: { code, origin: source, retryable: true, message: '' } } as const
  // This replaces the whole baseline phase, so the failed source is the only track.
  // `lost('system', …)` therefore has no microphone track, and no microphone notice can come
  // before 'sys-stopped'.
  return { domainPhase: { kind: 'recording', tracks: { [source]: track } } }
}

// biome-ignore format: a table
test.each<[string, Partial<RecordingNoticeSlice> | null, Partial<RecordingNoticeContext>, string | null]>([
  ['a healthy recording', {}, {}, null],
  ['a browser that records badly', null, { guidance: { prompt: 'mac-client', hasUrl: true }, micPermission: 'denied' }, 'browser-guidance: get-app'],
  ['a refused microphone', null, { micPermission: 'denied' }, 'perm-blocked: grant-mic-permission recheck-mic-and-start'],
  ['the same behind the permission window', null, { micPermission: 'denied', isStartGateOpen: false }, null],
  ['an open system prompt', { phase: 'starting', ...NO_AUDIO }, { micPermission: 'not-determined' }, 'perm-awaiting: recheck-mic-and-start cancel-unstarted'],
  ['no device at the start', { ...failed('mic-device-lost'), ...NO_AUDIO }, {}, 'no-device: retry-start cancel-unstarted'],
  ['the same when system audio failed last', { phase: 'paused', ...NO_AUDIO }, lost('microphone', 'mic-device-lost'), 'no-device: retry-start cancel-unstarted'],
  ['no device later', failed('mic-device-lost'), {}, 'mic-dead: retry-resume export-backup stop-recording'],
  ['a permission revoked later', failed('mic-permission-denied'), { canOpenSystemSettings: false }, 'perm-blocked: recheck-mic-and-resume export-backup stop-recording'],
  ['a full disk at the start', { ...failed('storage-full'), ...NO_AUDIO }, {}, 'storage-full: retry-start cancel-unstarted'],
  ['a full disk later, before all else', failed('storage-full'), { microphoneLidClosed: true }, 'storage-full: export-backup retry-custody-seal'],
  ['a photo that was not stored', { hasFailedAsset: true }, {}, 'persist-failed: retry-custody-flush export-backup'],
  ['storage that went away', failed('storage-unavailable'), {}, 'storage-unavailable: retry-custody-flush export-backup'],
  ['storage that never opened', null, { pageState: { kind: 'blocked', reason: 'resources' } }, 'storage-unavailable: retry-prepare-storage'],
  ['another window', null, { pageState: { kind: 'blocked', reason: 'in-use' }, hasReadOnlyBackup: true }, 'in-use: recheck-in-use export-backup'],
  ['the limit, before sleep', { phase: 'paused', pauseReason: 'system-sleep', durationLimitStage: 'reached' }, {}, 'duration-limit: stop-recording dismiss'],
  ['a start that another tab prevents', { phase: 'starting', startBlocked: 'in-use', ...NO_AUDIO }, {}, 'in-use: recheck-in-use cancel-unstarted'],
  ['a lost microphone beside system audio', {}, lost('microphone', 'mic-device-lost'), 'mic-dead: select-mic dismiss'],
  ['the same during a switch', {}, { ...lost('microphone', 'mic-device-lost'), micSwitch: 'pending' }, null],
  ['lost system audio, before silence', {}, { ...lost('system', 'capture-failed'), micSignal: 'quiet' }, 'sys-stopped: dismiss export-backup'],
  ['silence, before offline captions', { captionOffline: true }, { micSignal: 'no-signal' }, 'mic-no-input: select-mic dismiss'],
  ['an interrupted recording', { phase: 'interrupted' }, {}, 'interrupted: start-new'],
  ['a disk without room for the upload', { ...ISSUE, publicationIssue: { reason: 'disk-full', fault } }, {}, 'sync-blocked: retry-sync export-backup'],
  ['a refused publication', ISSUE, { online: false }, 'sync-blocked: retry-sync export-backup abandon-confirm'],
  ['the same once discarded', { ...ISSUE, hasAbandon: true }, {}, null],
  ['no network after the finish', SEALED, { online: false }, 'waiting-network: export-backup dismiss'],
])('%s', (_, slice, context, expected) => {
  // A null slice stays null and stands for no recording, while `{}` is truthy and becomes the
  // unchanged baseline. The merge is shallow: a row that sets `publicationIssue` or `domainPhase`
  // replaces the whole object.
  const notice = resolveRecordingNotice({ ...CONTEXT, ...context, slice: slice && { ...SLICE, ...slice } })
  // The order of actions is part of the expectation, since the first one is the primary. Without a
  // notice the value stays null and is compared as such.
  expect(notice && `${notice.id}: ${notice.actions.join(' ')}`).toBe(expected)
})
