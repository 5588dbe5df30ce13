import { isJsonObject, parseJson } from '#shared/recording-domain/storage/parse-json'

/** What a value is, or holds as JSON text. */
export function readJson(value: unknown): unknown {
  return typeof value === 'string' ? parseJson(value) : value
}

/** The record that a value is, or holds as JSON text; empty for anything else. */
export function readJsonRecord(value: unknown): Record<string, unknown> {
  const parsed = readJson(value)
  return isJsonObject(parsed) ? parsed : {}
}

/** The list that a value is, or holds as JSON text; null for anything else. */
export function readJsonList(value: unknown): unknown[] | null {
  const parsed = readJson(value)
  return Array.isArray(parsed) ? parsed : null
}

/** The first value that is a text and not blank, trimmed. */
export function firstText(...values: unknown[]): string | undefined {
  return values.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean)
}
