import { formatDuration } from '#renderer/foundation/browser/format'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { shortDateTime } from '#renderer/messages/date-texts'
import { durationLabel } from '#shared/note-domain/recording-name'
import { parseNoteDate } from './note-date'

const PLAYBACK_RATES = [1, 1.25, 1.5, 2, 0.75]

/** Date and time in the user's language; a text that is no time comes back unchanged. */
export function formatNoteDate(time: string): string {
  const date = parseNoteDate(time)
  return date === undefined ? time : shortDateTime(date, getCurrentLocale())
}

export function formatDurationLabel(seconds: number): string {
  return durationLabel(seconds, getCurrentLocale())
}

/** "01:01". A player reports NaN or Infinity until it knows the length; both read as zero. */
export function formatPlaybackTime(seconds: number): string {
  return formatDuration(toSeconds(seconds))
}

export function formatPlaybackRemaining(positionSeconds: number, durationSeconds: number): string {
  return `-${formatPlaybackTime(Math.floor(durationSeconds) - Math.floor(positionSeconds))}`
}

export function formatPlaybackRate(rate: number): string {
  return `${rate.toLocaleString(getCurrentLocale())}×`
}

export function nextPlaybackRate(rate: number): number {
  return PLAYBACK_RATES[PLAYBACK_RATES.indexOf(rate) + 1] ?? 1
}

function toSeconds(value: number): number {
  return Number.isFinite(value) ? Math.max(0, value) : 0
}
