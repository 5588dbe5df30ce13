/**
 * The hour that somebody means who does not say which half of the day: from 1 to 6 it is in the afternoon, unless it is
 * written with a leading zero.
 */
export function meantHour(written: string): number {
  const hour = Number(written)
  return /^[1-6]$/.test(written) ? hour + 12 : hour
}
