export function describeErrorMessage(error: unknown): string {
  if (error instanceof Error) return error.message
  if (typeof error === 'string') return error
  try {
    return JSON.stringify(error, null, 2) ?? String(error)
  } catch {
    // A value with cycles or big integers has no JSON form.
    return String(error)
  }
}

export function describeErrorStack(error: unknown): string | undefined {
  return error instanceof Error ? error.stack : undefined
}
