const EPOCH = /^\d{10}(\d{3})?$/
const DATE_TIME = /^\d{4}-\d\d-\d\d([T ]\d\d:\d\d.*)?$/

/** Reads ISO 8601, the same with a space before the time, and epoch seconds or milliseconds. No zone means local. */
export function parseNoteDate(time: string | null | undefined): Date | undefined {
  const text = time?.trim() ?? ''
  if (EPOCH.test(text)) return new Date(Number(text.padEnd(13, '0')))
  if (!DATE_TIME.test(text)) return undefined
  const date = new Date(text.length === 10 ? `${text}T00:00` : text.replace(' ', 'T'))
  return Number.isNaN(date.getTime()) ? undefined : date
}
