import { formatDuration } from '#renderer/foundation/browser/format'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { shortDateTime } from '#renderer/messages/date-texts'
import { parseNoteDate } from './repository/note-date'

const PLAYBACK_RATES = [1, 1.25, 1.5, 2, 0.75]

const unitFormats = new Map<string, Intl.NumberFormat>()

/** Date and time in the user's language; a text that is no time comes back unchanged. */
export function formatNoteDate(time: string): string {
  const date = parseNoteDate(time)
  return date === undefined ? time : shortDateTime(date, getCurrentLocale())
}

/** "45 sec", "42 min", "1 hr 5 min". */
export function formatDurationLabel(seconds: number): string {
  const wholeSeconds = Math.floor(toSeconds(seconds))
  if (wholeSeconds < 60) return formatUnit(wholeSeconds, 'second')
  const minutes = Math.round(wholeSeconds / 60)
  if (minutes < 60) return formatUnit(minutes, 'minute')
  const hours = formatUnit(Math.floor(minutes / 60), 'hour')
  return minutes % 60 === 0 ? hours : `${hours} ${formatUnit(minutes % 60, 'minute')}`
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

function formatUnit(value: number, unit: 'second' | 'minute' | 'hour'): string {
  const locale = getCurrentLocale()
  const key = `${locale} ${unit}`
  const format = unitFormats.get(key) ?? new Intl.NumberFormat(locale, { style: 'unit', unit })
  unitFormats.set(key, format)
  return format.format(value)
}
