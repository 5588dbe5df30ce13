export interface BoundedRunOptions<Value, Result> {
  task(): Value | PromiseLike<Value>
  readonly timeoutMs: number
  mapValue(value: Value): Result
  onTimeout(): Result
  onError(error: unknown): Result
}

function isPromiseLike<Value>(value: Value | PromiseLike<Value>): value is PromiseLike<Value> {
  return typeof (value as PromiseLike<Value> | null | undefined)?.then === 'function'
}

/** Node's timers keep the process alive unless told otherwise; those of a page are mere numbers. */
function releaseProcess(timer: unknown): void {
  if (typeof timer === 'object' && timer !== null && 'unref' in timer && typeof timer.unref === 'function')
    timer.unref()
}

/** Runs a task for at most a given time. Whatever happens, the promise fulfils, and with exactly one answer. */
export async function runWithBoundedTimeout<Value, Result>(options: BoundedRunOptions<Value, Result>): Promise<Result> {
  const { task, timeoutMs, mapValue, onTimeout, onError } = options
  let timer: unknown
  try {
    const started = task()
    if (!isPromiseLike(started)) return mapValue(started)
    const delayMs = Number.isFinite(timeoutMs) ? Math.max(0, timeoutMs) : 0
    const timedOut = new Promise<{ isTimeout: true }>((resolve) => {
      timer = setTimeout(() => resolve({ isTimeout: true }), delayMs)
      releaseProcess(timer)
    })
    const finished = Promise.resolve(started).then((value) => ({ isTimeout: false as const, value }))
    const outcome = await Promise.race([finished, timedOut])
    return outcome.isTimeout ? onTimeout() : mapValue(outcome.value)
  } catch (error) {
    return onError(error)
  } finally {
    clearTimeout(timer)
  }
}
