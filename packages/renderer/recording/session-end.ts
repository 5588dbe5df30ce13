import { createExternalStore } from '#renderer/foundation/browser/external-store'
import {
  isSystemNotificationEnabled,
  showSystemNotification,
} from '#renderer/foundation/notifications/system-notification'
import { recordingCutShortDetail, recordingCutShortTitle } from '#renderer/messages/recording-status'

/** Whether the session ended while something was being recorded. The sign-in page says so until the next sign-in. */
export const isRecordingCutShort = createExternalStore(false)

/** The user may be in a meeting, with this window far behind the others. */
export function announceCutRecording(): void {
  isRecordingCutShort.set(true)
  if (!isSystemNotificationEnabled()) return
  void showSystemNotification({ title: recordingCutShortTitle(), description: recordingCutShortDetail() })
}
