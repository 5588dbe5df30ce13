/** Rejects with the signal's reason as soon as it aborts. A result that arrives later goes to `discard`. */
export function abortable<Value>(
  pending: Promise<Value>,
  signal: AbortSignal,
  discard?: (late: Value) => void,
): Promise<Value> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason)
    if (signal.aborted) abort()
    signal.addEventListener('abort', abort)
    pending
      .finally(() => signal.removeEventListener('abort', abort))
      .then((value) => (signal.aborted ? discard?.(value) : resolve(value)), reject)
  })
}
