/*
 * Picks the single notice for the current state of page, session and recording. `describeAttempt`
 * first derives shared facts, such as whether anything was recorded yet and which failure applies.
 * Six resolvers then run in a fixed order, and the first that returns a notice ends the search.
 * Later resolvers rely on earlier ones having declined, so moving one changes results even if its
 * own code stays the same. Optional actions are passed as `false` when they do not apply, and
 * `createNotice` drops them.
 */
import type { AppDownloadPrompt } from '#renderer/foundation/browser/app-download'
import type { PermissionReading } from '#shared/permission-domain/readings'
import type { MicrophoneSignal, MicrophoneSwitchStatus } from '../engine/microphone-status'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import { isSuspensionPause } from '../engine/phase-rules'
import { isResumableFailureCode } from '../engine/recording-failure'
import type { RecordingPhase, SourceTrack } from '../engine/session/session-state'
import { createNotice, type RecordingNotice } from './notice-catalogue'
import type { RecordingNoticeSlice } from './notice-slice'

export interface RecordingNoticeContext {
  readonly pageState: LocalRecordingPageState
  /** Null without a recording. */
  readonly slice: RecordingNoticeSlice | null
  /**
   * The phase of the live session, which can differ from `slice.phase`, the phase of the recording
   * shown. Track states are found only here.
   */
  readonly domainPhase: RecordingPhase
  readonly isStorageUnavailable: boolean
  /** The browser, not the core, decides whether audio may be stored. */
  readonly isBrowser: boolean
  readonly isStartGateOpen: boolean
  /** The application to recommend in place of this browser. */
  readonly guidance: { readonly prompt: AppDownloadPrompt; readonly hasUrl: boolean } | null
  readonly micPermission: PermissionReading
  readonly canOpenSystemSettings: boolean
  readonly microphoneLidClosed: boolean
  /** Some microphone is connected. */
  readonly hasMicrophone: boolean
  readonly micSignal: MicrophoneSignal
  readonly micSwitch: MicrophoneSwitchStatus['kind']
  readonly hasReadOnlyBackup: boolean
  readonly online: boolean
}

type Facts = RecordingNoticeContext & ReturnType<typeof describeAttempt>

/**
 * Facts shared by the resolvers. Without a recording `isUnstarted` is true, because each of its
 * three conditions negates a missing value. A paused recording without samples is live and so not
 * unstarted, a case that `resolveMicrophoneNotice` handles itself.
 */
function describeAttempt({ slice, domainPhase }: RecordingNoticeContext) {
  // The session's error concerns the shown recording only while that is the failed one.
  const error = domainPhase.kind === 'error' && (slice === null || slice.phase === 'error') ? domainPhase.error : null
  const isLive = slice?.phase === 'recording' || slice?.phase === 'paused'
  // The code stored with the recording wins. The session's error only fills in when the recording
  // has none.
  const failureCode = slice?.failureCode ?? error?.code ?? null
  return {
    isLive,
    failureCode,
    isUnstarted: !isLive && !slice?.hasConfirmedSamples && !slice?.sealed,
    isDeviceFailure: failureCode === 'mic-device-lost' || failureCode === 'capture-failed',
    fault: slice?.failureFault ?? error?.fault,
    exportAction: slice?.hasExportableAudio === true && ('export-backup' as const),
    cancelAction: (slice !== null || error !== null) && ('cancel-unstarted' as const),
  }
}

/**
 * Notices about keeping the audio. The checks go from specific to general: in use, full, failed
 * save, and then storage that cannot be used at all. The last step can treat any remaining block
 * as unavailable storage only because 'in-use' has returned by then.
 */
function resolveCustodyNotice(facts: Facts): RecordingNotice | null {
  const { pageState, slice, failureCode, isUnstarted, exportAction, cancelAction } = facts
  const block = pageState.kind === 'blocked' ? pageState : null
  // The page is usable but cannot create a new recording. This matters only while no recording is
  // shown.
  const refusal = !slice && pageState.kind === 'ready' && pageState.newRecording === 'unavailable' ? pageState : null
  // The attempt's own fault is the closest to what the user sees. The page's faults are used only
  // when it has none.
  const fault = facts.fault ?? block?.fault ?? refusal?.creationFault
  const beforeStart = { variant: 'pre-start', fault }

  if (block?.reason === 'in-use' || slice?.startBlocked === 'in-use') {
    // Without a slice there may still be a backup that can only be read, and that makes export
    // possible.
    const backupAction = slice ? exportAction : facts.hasReadOnlyBackup && 'export-backup'
    // The refused recording is empty, and would otherwise stay behind as an interrupted one.
    const dropAction = slice !== null && isUnstarted && 'cancel-unstarted'
    // One second button at most, with export before dropping. A start blocked by another tab has
    // no audio yet, so the result is 'recheck-in-use' and 'cancel-unstarted'.
    return createNotice('in-use', ['recheck-in-use', backupAction || dropAction], { fault })
  }
  // A shown recording is judged by its failure code. Without one, the refusal to create a
  // recording is what reveals the full disk.
  if (slice ? failureCode === 'storage-full' : refusal?.creationIssue === 'quota-exceeded') {
    // If creation was refused and there is neither recording nor error, `cancelAction` is false
    // and only 'retry-start' remains.
    if (isUnstarted) return createNotice('storage-full', ['retry-start', cancelAction], beforeStart)
    const variant = slice?.sealed ? 'sealed' : undefined
    // Export leads while there is audio to export. Otherwise it drops out and 'retry-custody-seal'
    // becomes the primary.
    return createNotice('storage-full', [exportAction, 'retry-custody-seal'], { variant, fault })
  }
  const isSaveFailure = failureCode === 'persist-failed' || isOtherStorageFailure(slice)
  // A failed asset or a retention fault is enough without any failure code, so this can appear
  // while the recording itself runs on. A full disk has already returned above.
  if (slice && (isSaveFailure || slice.hasFailedAsset || slice.retentionFault)) {
    if (isUnstarted) return createNotice('persist-failed', ['retry-start', 'cancel-unstarted'], beforeStart)
    const variant = slice.sealed ? 'sealed' : undefined
    const details = { variant, fault: fault ?? slice.failedAssetFault ?? slice.retentionFault }
    return createNotice('persist-failed', ['retry-custody-flush', exportAction], details)
  }
  // With a recording, its own `startBlocked` counts and the general `isStorageUnavailable` is
  // ignored. That flag matters only before there is one.
  const isRefused = block || refusal || (slice ? slice.startBlocked : facts.isStorageUnavailable)
  if (!isRefused && failureCode !== 'storage-unavailable') return null
  // Storage that was refused, or that failed before any audio, has to be prepared again. A
  // recording that already holds audio retries its flush instead.
  const retry = isRefused || isUnstarted ? 'retry-prepare-storage' : 'retry-custody-flush'
  const actions = [retry, exportAction || (isUnstarted && cancelAction)] as const
  if (!isUnstarted) return createNotice('storage-unavailable', actions, { fault })
  const isStoreRefused = block?.reason === 'unavailable' || facts.isStorageUnavailable
  // 'browser' needs both a browser and a refused store. A page blocked for 'resources' while
  // storage is otherwise available gets 'pre-start', even in a browser.
  const variant = facts.isBrowser && isStoreRefused ? 'browser' : 'pre-start'
  return createNotice('storage-unavailable', actions, { variant, fault })
}

/** Resume does nothing after such a failure until a save has succeeded. */
function isOtherStorageFailure(slice: RecordingNoticeSlice | null): boolean {
  const code = slice?.failureCode
  // The null check comes first, because a recording without a failure must not count as a save
  // failure. 'storage-unavailable' is left out since it has a notice of its own.
  return Boolean(code) && code !== 'storage-unavailable' && !isResumableFailureCode(code)
}

/**
 * Notices about what prevents a recording from starting: an unanswered permission prompt, a
 * refused permission, or no working device. The same failures after audio exists are left to
 * `resolveCaptureFailureNotice`.
 */
function resolveBlockingNotice(facts: Facts): RecordingNotice | null {
  const { pageState, slice, micPermission, isUnstarted, fault } = facts
  if ((facts.domainPhase.kind === 'starting' || slice?.phase === 'starting') && micPermission === 'not-determined') {
    // The sheet disables the first action for this id, so while the system prompt is open only
    // cancelling can be clicked.
    return createNotice('perm-awaiting', ['recheck-mic-and-start', 'cancel-unstarted'])
  }
  const isReady = pageState.kind === 'idle' || (pageState.kind === 'ready' && pageState.newRecording === 'ready')
  // Warns before a start is tried, so it waits until the start gate is open and the page could
  // record. With the gate closed, a denied permission gives nothing here, but an attempt that has
  // already failed on it is still reported by the next condition.
  const isRefused = !slice && facts.isStartGateOpen && isReady && ['denied', 'restricted'].includes(micPermission)
  if (isRefused || (isUnstarted && facts.failureCode === 'mic-permission-denied')) {
    const grant = facts.canOpenSystemSettings && 'grant-mic-permission'
    // `grant` is false where the settings cannot be opened, and checking again then becomes the
    // primary action. With neither recording nor error there is nothing to cancel.
    return createNotice('perm-blocked', [grant, 'recheck-mic-and-start', facts.cancelAction], { fault })
  }
  if (!isUnstarted || !facts.isDeviceFailure) return null
  const variant = facts.microphoneLidClosed ? 'lid-closed' : undefined
  return createNotice('no-device', ['retry-start', 'cancel-unstarted'], { variant, fault })
}

/** These hide the bar, so they offer Finish themselves: a meeting can end while the microphone is still gone. */
function resolveCaptureFailureNotice(facts: Facts): RecordingNotice | null {
  const { slice, exportAction, fault } = facts
  // An unstarted recording was covered by the blocking notices. One that reached its limit cannot
  // use Resume, so it is left to the limit notice in `resolveLiveCaptureNotice`.
  if (!slice || facts.isUnstarted || slice.sealed || slice.durationLimitStage === 'reached') return null
  if (facts.failureCode === 'mic-permission-denied') {
    const grant = facts.canOpenSystemSettings && 'grant-mic-permission'
    // Moves the notice from the blocking family to capture. Its placement stays 'replace-capsule',
    // taken from the catalogue.
    const details = { family: 'capture', variant: 'resume', fault } as const
    return createNotice('perm-blocked', [grant, 'recheck-mic-and-resume', exportAction, 'stop-recording'], details)
  }
  // While the recording is live another source may still be capturing, so
  // `resolveLiveCaptureNotice` decides by looking at the tracks.
  if (!facts.isDeviceFailure || facts.isLive) return null
  // 'mic-dead' normally sits above the capsule. Here nothing is being captured, so it takes the
  // capsule's place.
  const details = { placement: 'replace-capsule', variant: 'paused', fault } as const
  return createNotice('mic-dead', ['retry-resume', exportAction, 'stop-recording'], details)
}

/**
 * Chooses among microphone problems of a live recording, where `track` is undefined if the session
 * has no microphone. The closed lid comes first because it explains the failures below it. A
 * failed switch comes last, so it is told only when the track itself has no error.
 */
function resolveMicrophoneNotice(facts: Facts, track: SourceTrack | undefined): RecordingNotice | null {
  const error = track?.status === 'failed' ? track.error : null
  // The track's fault describes this microphone, while the recording's may come from something
  // else.
  const fault = error?.fault ?? facts.fault
  const choose = (variant: string) => createNotice('mic-dead', ['select-mic', 'dismiss'], { variant, fault })
  if (facts.microphoneLidClosed) return createNotice('lid-closed', ['select-mic', 'dismiss'], { fault })
  if (error?.code === 'mic-permission-denied') {
    // System audio keeps the recording going, and no other microphone would help.
    const grant = facts.canOpenSystemSettings && 'grant-mic-permission'
    // Without the override the sheet would still offer the microphone row that 'mic-dead' has by
    // default.
    const details = { variant: 'denied', supportsMicSelect: false, fault }
    return createNotice('mic-dead', [grant, 'recheck-mic-and-resume', 'dismiss'], details)
  }
  // Paused with a microphone error means that capture has stopped, so the useful action is to
  // resume. While still recording, the same error leads to choosing another microphone below.
  if (facts.slice?.phase === 'paused' && (error || facts.isDeviceFailure)) {
    // System audio that opens and then fails makes a start without a microphone end as a pause.
    if (!facts.slice.hasConfirmedSamples)
      return createNotice('no-device', ['retry-start', 'cancel-unstarted'], { fault })
    return createNotice('mic-dead', ['retry-resume', facts.exportAction || 'dismiss'], { variant: 'paused', fault })
  }
  // 'live-disconnected' has no texts of its own and falls back to those of 'mic-dead'.
  if (error) return choose(track?.status === 'failed' && track.hasNeverOpened ? 'never-opened' : 'live-disconnected')
  // Reacquiring is mentioned only if no microphone is connected. With one present the attempt goes
  // on without a notice.
  if (track?.status === 'reacquiring' && !facts.hasMicrophone) return choose('reacquiring')
  return facts.micSwitch === 'failed' ? choose('switch-failed') : null
}

/**
 * Notices for a recording that is not sealed, from those that stop it to those that only warn. The
 * limit and the interruption are checked before `isLive`, because an interrupted recording is not
 * live.
 */
function resolveLiveCaptureNotice(facts: Facts): RecordingNotice | null {
  const { slice, domainPhase, micSignal } = facts
  if (!slice || slice.sealed) return null
  // Comes before the sleep check, so a recording paused by sleep at its limit offers to finish,
  // not to resume. While it is still recording, 'reached' shows nothing here.
  if (slice.durationLimitStage === 'reached' && (slice.phase === 'paused' || slice.phase === 'interrupted')) {
    return createNotice('duration-limit', ['stop-recording', 'dismiss'])
  }
  if (slice.phase === 'interrupted' && !slice.hasAbandon) {
    // With the start gate closed the notice still appears, but without an action.
    return createNotice('interrupted', [facts.isStartGateOpen && 'start-new'])
  }
  if (!facts.isLive) return null
  if (isSuspensionPause(slice.pauseReason)) {
    // The pause reason doubles as the variant. 'screen-locked' has its own title, and
    // 'system-sleep' uses the base texts.
    return createNotice('paused-by-sleep', ['retry-resume', 'stop-recording'], { variant: slice.pauseReason ?? '' })
  }
  // Session phases without tracks give an empty object, so both sources are undefined and the
  // track checks below pass them over.
  const { microphone, system } = 'tracks' in domainPhase ? domainPhase.tracks : {}
  // During a switch the microphone may be gone for a moment, so its notices and the silence
  // warning are held back. Failed system audio is still reported.
  const isSwitching = facts.micSwitch === 'pending'
  const microphoneNotice = isSwitching ? null : resolveMicrophoneNotice(facts, microphone)
  if (microphoneNotice) return microphoneNotice
  if (system?.status === 'failed') {
    return createNotice('sys-stopped', ['dismiss', facts.exportAction], { fault: system.error.fault })
  }
  // 'quiet' counts by itself. 'no-signal' counts only with a microphone track and a connected
  // device, since otherwise there is nothing that could give a signal.
  const isSilent = micSignal === 'quiet' || (micSignal === 'no-signal' && microphone && facts.hasMicrophone)
  // Silence is expected while paused, so only the recording phase is checked.
  if (slice.phase === 'recording' && !isSwitching && isSilent)
    return createNotice('mic-no-input', ['select-mic', 'dismiss'])
  if (slice.durationLimitStage !== 'approaching') return null
  return createNotice('duration-limit-approaching', ['dismiss', 'stop-recording'])
}

/**
 * Notices about delivery, reached only when capture and storage have nothing to say. An abandoned
 * recording gets none of them.
 */
function resolveSyncNotice({ slice, online, exportAction }: Facts): RecordingNotice | null {
  if (!slice || slice.hasAbandon) return null
  if (slice.publicationIssue) {
    // The reason becomes the variant, from which `describeRecordingNotice` picks the texts and the
    // detail.
    const { reason: variant, fault } = slice.publicationIssue
    // Once there is room, everything goes on.
    const discardAction = variant !== 'disk-full' && 'abandon-confirm'
    return createNotice('sync-blocked', ['retry-sync', exportAction, discardAction], { variant, fault })
  }
  // Applies once the recording is sealed and until its content is confirmed. Either sign is
  // enough: the device is offline, or the publication itself reports that it is waiting.
  if (slice.sealed && !slice.publicationConfirmed && (!online || slice.isWaitingForNetwork)) {
    return createNotice('waiting-network', [exportAction, 'dismiss'])
  }
  // Lowest in order, and possible during recording as well as after it.
  return slice.captionOffline ? createNotice('captions-unavailable', ['dismiss']) : null
}

/** Shown in place of a new recording; one that is already there keeps its own notices. */
function resolveBrowserGuidance({ guidance, slice }: Facts): RecordingNotice | null {
  if (guidance === null || slice !== null) return null
  // The prompt selects the texts, such as those for 'mac-client'. Without a URL to open, the
  // notice only advises and has no button.
  return createNotice('browser-guidance', [guidance.hasUrl && 'get-app'], { variant: guidance.prompt })
}

/** The one notice to show. What threatens the audio on disk comes first, what only delays the note comes last. */
export function resolveRecordingNotice(context: RecordingNoticeContext): RecordingNotice | null {
  const facts = { ...context, ...describeAttempt(context) }
  // `??` stops at the first notice, so later resolvers do not run. With a full disk and a closed
  // lid, the custody step returns 'storage-full' and the lid is not looked at.
  return (
    resolveBrowserGuidance(facts) ??
    resolveCustodyNotice(facts) ??
    resolveBlockingNotice(facts) ??
    resolveCaptureFailureNotice(facts) ??
    resolveLiveCaptureNotice(facts) ??
    resolveSyncNotice(facts)
  )
}
