// Chromium and Firefox, then Safari, then the build's own loader.
const CODE_LOAD_MESSAGE = /dynamically imported module|importing a module script failed|unable to preload css/i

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

/** React and the router keep such a failure: they try again only after a reload, or with a new lazy component. */
export function isCodeLoadError(error: unknown): error is Error {
  return error instanceof Error && CODE_LOAD_MESSAGE.test(error.message)
}
