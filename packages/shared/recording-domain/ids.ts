/** The form in which the backend knows an id: lower case, without hyphens. */
export function normalizeCloudId(id: string): string {
  return id.trim().replaceAll('-', '').toLowerCase()
}

/** Makes a random UUID one of version 7, which tells when something began. In the form in which the backend knows it. */
export function toTimedId(uuid: string, atMs: number): string {
  return `${atMs.toString(16).padStart(12, '0')}7${normalizeCloudId(uuid).slice(13)}`
}

/** The time in a `toTimedId`. Null for other ids. */
export function readIdTime(id: string): number | null {
  return /^[\da-f]{12}7[\da-f]{3}[89ab][\da-f]{15}$/.test(id) ? Number.parseInt(id.slice(0, 12), 16) : null
}
