import { getCurrentLocale } from '#renderer/messages/current-locale'

const BYTE_UNITS = ['B', 'KB', 'MB', 'GB'] as const
const FRENCH_BYTE_UNITS = ['o', 'Ko', 'Mo', 'Go'] as const

/** 1536 gives "1.5 KB", in French "1,5 Ko". */
export function formatBytes(bytes: number): string {
  const locale = getCurrentLocale()
  const units = locale === 'fr' ? FRENCH_BYTE_UNITS : BYTE_UNITS
  if (!Number.isFinite(bytes) || bytes <= 0) return `0 ${units[0]}`
  let value = bytes
  let unit = 0
  while (value >= 1024 && unit < BYTE_UNITS.length - 1) {
    value /= 1024
    unit += 1
  }
  const digits = value >= 10 || Number.isInteger(value) ? 0 : 1
  const amount = value.toLocaleString(locale, { maximumFractionDigits: digits, useGrouping: false })
  return `${amount} ${units[unit]}`
}

/** 61 gives "01:01", an hour "1:00:00". */
export function formatDuration(seconds: number): string {
  const whole = Math.floor(seconds)
  const twoDigits = (value: number) => String(value % 60).padStart(2, '0')
  const minutesAndSeconds = `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole)}`
  return whole < 3600 ? minutesAndSeconds : `${Math.floor(whole / 3600)}:${minutesAndSeconds}`
}
