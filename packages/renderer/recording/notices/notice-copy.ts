/*
 * Turns a notice into words: title, body and sometimes a detail line, plus the label of each
 * action. Texts are kept as functions and called only when a notice is described, so nothing is
 * worded while the module loads. `describeRecordingNotice` looks for the id with its variant first
 * and falls back to the id alone, which lets the resolver pass variants that have no texts of
 * their own. The sheet and the live region both read from it, so what is shown and what is
 * announced agree.
 */
import * as browser from '#renderer/messages/browser-form'
import * as bar from '#renderer/messages/recording'
import { recordingIssueNoAudio } from '#renderer/messages/recording-finish'
import * as texts from '#renderer/messages/recording-notices'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import type { NoticeActionKind, NoticeId, RecordingNotice } from './notice-catalogue'

/**
 * Not called in the tables below. The caller invokes it at the moment of display.
 */
type Text = () => string
type Copy = readonly [title: Text, body: Text]

/** By id, or by id and variant where the variant has texts of its own. */
const COPY: Record<NoticeId, Copy> & Record<`${NoticeId}:${string}`, Copy> = {
  'browser-guidance': [browser.browserGuidanceMobileTitle, browser.browserGuidanceMobileBody],
  'browser-guidance:mac-client': [browser.browserGuidanceMacTitle, browser.browserGuidanceMacBody],
  'perm-awaiting': [texts.noticePermissionTitle, texts.noticeAwaitingBody],
  'perm-blocked': [texts.noticePermissionTitle, texts.noticeDeniedBody],
  'perm-blocked:resume': [texts.noticePermissionTitle, texts.noticeRevokedBody],
  'no-device': [texts.noticeNoDeviceTitle, texts.noticeNoDeviceBody],
  'no-device:lid-closed': [texts.noticeLidTitle, texts.noticeNoDeviceBody],
  'in-use': [bar.recordingInUse, texts.noticeInUseBody],
  'storage-full': [texts.noticeFullTitle, texts.noticeFullBody],
  'storage-full:sealed': [texts.noticeFullTitle, texts.noticeFullLaterBody],
  'storage-full:pre-start': [texts.noticeFullTitle, texts.noticeFullBeforeBody],
  'persist-failed': [texts.noticeSaveFailedTitle, texts.noticeSaveFailedBody],
  'persist-failed:pre-start': [texts.noticeSaveFailedTitle, texts.noticeNotStartedBody],
  'persist-failed:sealed': [texts.noticeSaveFailedTitle, texts.noticeLaterSaveFailedBody],
  'storage-unavailable': [bar.recordingStorageUnavailable, texts.noticeSaveFailedBody],
  'storage-unavailable:browser': [bar.recordingUnavailable, texts.noticeBrowserStorageBody],
  'storage-unavailable:pre-start': [bar.recordingUnavailable, texts.noticeNotStartedBody],
  'duration-limit': [bar.recordingLimitReached, texts.noticeLimitBody],
  'duration-limit-approaching': [texts.noticeLimitNearTitle, texts.noticeLimitBody],
  interrupted: [texts.noticeInterruptedTitle, texts.noticeInterruptedBody],
  'paused-by-sleep': [bar.recordingPausedBySleep, texts.noticeSuspendedBody],
  'paused-by-sleep:screen-locked': [bar.recordingPausedByLock, texts.noticeSuspendedBody],
  'lid-closed': [texts.noticeLidTitle, texts.noticeLidBody],
  'mic-dead': [texts.noticeMicLostTitle, texts.noticeMicLostLiveBody],
  'mic-dead:never-opened': [texts.noticeNoDeviceTitle, texts.noticeNoDeviceLiveBody],
  'mic-dead:paused': [texts.noticeMicLostTitle, texts.noticeMicLostPausedBody],
  'mic-dead:reacquiring': [texts.noticeMicLostTitle, texts.noticeMicReconnectingBody],
  'mic-dead:denied': [texts.noticePermissionTitle, texts.noticeRevokedBody],
  'mic-dead:switch-failed': [texts.noticeSwitchFailedTitle, texts.noticeSwitchFailedBody],
  'mic-no-input': [texts.noticeNoInputTitle, texts.noticeNoInputBody],
  'sys-stopped': [bar.recordingSystemUnavailable, texts.noticeSystemStoppedBody],
  'sync-blocked': [texts.noticeSyncBlockedTitle, texts.noticeSyncBlockedBody],
  'sync-blocked:disk-full': [texts.noticeFullTitle, texts.noticeFullUnsentBody],
  'waiting-network': [texts.noticeNetworkTitle, texts.noticeNetworkBody],
  'captions-unavailable': [texts.noticeCaptionsTitle, texts.noticeCaptionsBody],
}

/** By the reason of a publication issue. */
const SYNC_DETAILS: Readonly<Record<string, Text>> = {
  'note-changed': texts.noticeSyncNoteChanged,
  'storage-full': texts.noticeSyncStorageFull,
  'too-large': texts.noticeSyncTooLarge,
  'audio-failed': texts.noticeSyncAudioFailed,
  'no-audio': recordingIssueNoAudio,
}

/**
 * An omitted variant becomes an empty string, so the first lookup asks for 'in-use:' and misses,
 * and the plain 'in-use' entry answers.
 */
export function describeRecordingNotice({ id, variant = '' }: RecordingNotice) {
  // The key type accepts any suffix after the colon, so a misspelt variant still compiles and
  // shows the base text. Some variants rely on this fallback: 'mic-dead:live-disconnected' has no
  // entry and gets the texts of 'mic-dead'.
  const [title, body] = COPY[`${id}:${variant}`] ?? COPY[id]
  // For 'sync-blocked' the variant is the reason of the publication issue. 'too-large' keeps the
  // base title and body and adds a detail, 'disk-full' has its own title and body but no detail,
  // and a reason in neither table, such as 'rejected', shows the base texts alone.
  return { title: title(), body: body(), detail: id === 'sync-blocked' ? SYNC_DETAILS[variant]?.() : undefined }
}

/**
 * A record over the whole union, so a new action kind cannot compile without a label. Labels are
 * not unique: both custody retries read the same, as do the three rechecks, so code must tell
 * actions apart by kind and never by label.
 */
export const NOTICE_ACTION_LABELS: Readonly<Record<NoticeActionKind, Text>> = {
  'get-app': browser.browserGetApp,
  'grant-mic-permission': texts.noticeOpenSettings,
  'recheck-mic-and-start': texts.noticeCheckAgain,
  'recheck-mic-and-resume': texts.noticeCheckAgain,
  'recheck-in-use': texts.noticeCheckAgain,
  'cancel-unstarted': uiCancel,
  'retry-start': uiRetry,
  'retry-custody-seal': texts.noticeSave,
  'retry-custody-flush': texts.noticeSave,
  'retry-prepare-storage': uiRetry,
  'retry-sync': uiRetry,
  'retry-resume': bar.recordingResume,
  'export-backup': bar.recordingExport,
  'select-mic': texts.noticeChooseMicrophone,
  dismiss: texts.noticeDismiss,
  'stop-recording': bar.recordingFinish,
  'start-new': bar.recordingNew,
  'abandon-confirm': bar.recordingDiscard,
}
