// Chromium and Firefox, then Safari.
const CODE_LOAD_MESSAGE = /dynamically imported module|importing a module script failed/i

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

/** A module that failed to load stays failed for the life of the document: only a reload tries it again. */
export function isCodeLoadError(error: unknown): error is TypeError {
  return error instanceof TypeError && CODE_LOAD_MESSAGE.test(error.message)
}
