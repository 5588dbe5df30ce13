function parseIfText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The record that a value is, or holds as JSON text; empty for anything else. */
export function readJsonRecord(value: unknown): Record<string, unknown> {
  const parsed = parseIfText(value)
  return isRecord(parsed) ? parsed : {}
}

/** The list that a value is, or holds as JSON text; null for anything else. */
export function readJsonList(value: unknown): unknown[] | null {
  const parsed = parseIfText(value)
  return Array.isArray(parsed) ? parsed : null
}

/** The first value that is a text and not blank, trimmed. */
export function firstText(...values: unknown[]): string | undefined {
  return values.map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean)
}
