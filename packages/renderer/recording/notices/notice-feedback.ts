/*
 * Decides whether a notice offers a feedback report and fills in what that report starts with: a
 * tag chosen by notice id, the recording's id and the fault.
 */
import type { FeedbackIssueTag, FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import type { NoticeId, RecordingNotice } from './notice-catalogue'

/** What a report from each notice is most likely about. Null offers none: nothing is broken there. */
const TAGS: Readonly<Record<NoticeId, FeedbackIssueTag | null>> = {
  'browser-guidance': null,
  'perm-awaiting': 'no_audio',
  'perm-blocked': 'no_audio',
  'no-device': 'no_audio',
  'lid-closed': 'no_audio',
  'mic-dead': 'no_audio',
  'mic-no-input': 'no_audio',
  'sys-stopped': 'no_audio',
  interrupted: null,
  'paused-by-sleep': 'stuck_or_frozen',
  'in-use': 'save_or_transcribe',
  'storage-unavailable': 'save_or_transcribe',
  'storage-full': 'save_or_transcribe',
  'persist-failed': 'save_or_transcribe',
  'sync-blocked': 'save_or_transcribe',
  'waiting-network': 'save_or_transcribe',
  'captions-unavailable': 'save_or_transcribe',
  'duration-limit': 'other',
  'duration-limit-approaching': 'other',
}

export function buildNoticeFeedbackTrigger(
  { id, fault }: RecordingNotice,
  recordingId: string | undefined,
): FeedbackTrigger | null {
  const defaultTag = TAGS[id]
  // Null means that the notice sheet shows no feedback button. The record covers each `NoticeId`,
  // so leaving a notice out of the table is a type error, not a silent null.
  if (defaultTag === null) return null
  const entryPoint = 'recording-notice-sheet'
  // A notice may carry a null fault, which becomes undefined here. The recording id may be
  // undefined too, as for a notice shown before any recording exists.
  return { scene: 'recording', entryPoint, defaultTag, subjectId: recordingId, fault: fault ?? undefined }
}
