import { formatPlaybackTime } from '#renderer/data/notes/formats'

/** A media element reports NaN or Infinity until it knows the length. */
export function toKnownDuration(seconds: number): number {
  return Number.isFinite(seconds) && seconds > 0 ? seconds : 0
}

const formatTenths = (seconds: number) => `00:0${Math.max(0, seconds).toFixed(1)}`

export function formatRecordingPosition(position: number, duration: number): string {
  return duration > 0 && duration < 1 ? formatTenths(position) : formatPlaybackTime(position)
}

export function formatRecordingRemaining(position: number, duration: number): string {
  if (toKnownDuration(duration) === 0) return '00:00'
  if (duration < 1) return `-${formatTenths(duration - position)}`
  const secondsLeft = Math.ceil(duration - Math.floor(position))
  return secondsLeft > 0 ? `-${formatPlaybackTime(secondsLeft)}` : '00:00'
}
