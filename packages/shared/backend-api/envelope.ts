/** What the backend wraps every JSON answer in. `code` 0 is success, also when the HTTP status says so already. */
export interface ApiEnvelope {
  readonly code: number
  readonly desc?: string
  readonly data?: unknown
}

/** Returns null when the body is not an envelope, such as a proxy's error page. */
export function readApiEnvelope(body: unknown): ApiEnvelope | null {
  if (typeof body !== 'object' || body === null) return null
  const { code, desc, data } = body as Record<string, unknown>
  if (typeof code !== 'number') return null
  return { code, ...(typeof desc === 'string' && { desc }), ...(data !== undefined && { data }) }
}
