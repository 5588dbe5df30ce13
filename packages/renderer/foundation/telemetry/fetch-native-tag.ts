const MAX_WRAPPERS = 8

type Wrapped = ((...args: never[]) => unknown) & { __sentry_original__?: Wrapped }

/** Whether requests go out through the browser's own fetch, below the wrappers of the crash-reporting client. */
export function describeFetch(pageFetch: unknown): 'yes' | 'no' | 'unknown' {
  let candidate = pageFetch as Wrapped
  for (let level = 0; level <= MAX_WRAPPERS; level += 1) {
    if (typeof candidate !== 'function') return 'unknown'
    const wrapped = candidate.__sentry_original__
    // The client marks some functions as their own original.
    if (wrapped === undefined || wrapped === candidate) {
      return /\{\s*\[native code\]\s*\}/.test(Function.prototype.toString.call(candidate)) ? 'yes' : 'no'
    }
    candidate = wrapped
  }
  return 'unknown'
}
