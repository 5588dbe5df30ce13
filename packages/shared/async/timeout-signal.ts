/** An abort signal that also fires, with the given message, when the time is up. */
export function createTimeoutSignal(
  parent: AbortSignal | undefined,
  timeoutMs: number,
  message: string,
): { readonly signal: AbortSignal; dispose(): void } {
  const timeout = new AbortController()
  const timer = setTimeout(() => timeout.abort(new Error(message)), timeoutMs)
  return {
    signal: parent ? AbortSignal.any([parent, timeout.signal]) : timeout.signal,
    dispose: () => clearTimeout(timer),
  }
}
