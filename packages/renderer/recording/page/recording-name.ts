import { getCurrentLocale } from '#renderer/messages/current-locale'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'

export function formatRecordingDate(createdAt: number): string {
  return new Date(createdAt).toLocaleString(getCurrentLocale(), { dateStyle: 'medium', timeStyle: 'short' })
}

/** The title, or else the time at which the recording began. */
export function recordingNameOf({ content, createdAt }: LocalRecordingSnapshot): string {
  return content.title.trim() || formatRecordingDate(createdAt)
}
