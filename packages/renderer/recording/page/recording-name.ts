import { getCurrentLocale } from '#renderer/messages/current-locale'
import { mediumDateTime } from '#renderer/messages/date-texts'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'

/** The title, or else the time at which the recording began. */
export function recordingNameOf({ content, createdAt }: LocalRecordingSnapshot): string {
  return content.title.trim() || mediumDateTime(createdAt, getCurrentLocale())
}
