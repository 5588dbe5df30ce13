import { isJsonObject } from '#shared/recording-domain/storage/parse-json'

/** An entry of a stored sentence list, with times in milliseconds. Unknown fields are kept when it is written back. */
export interface TimedEntry extends Record<string, unknown> {
  readonly start: number
  readonly end: number
}

export interface TextEntry extends TimedEntry {
  readonly text: string
}

export function isTimedEntry(value: unknown): value is TimedEntry {
  return isJsonObject(value) && Number.isFinite(value.start) && Number.isFinite(value.end)
}

export function isTextEntry(value: unknown): value is TextEntry {
  return isTimedEntry(value) && typeof value.text === 'string'
}

/** A sentence is identified by its time span, which survives a reload when its id does not. */
export function spanKey({ startMs, endMs }: { readonly startMs: number; readonly endMs: number }): string {
  return `${startMs}:${endMs}`
}

export function entryKey({ start, end }: TimedEntry): string {
  return spanKey({ startMs: start, endMs: end })
}
