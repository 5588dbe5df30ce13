/** The form in which the backend knows an id: lower case, without hyphens. */
export function normalizeCloudId(id: string): string {
  return id.trim().replaceAll('-', '').toLowerCase()
}
