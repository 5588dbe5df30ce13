/** A promise that is settled from outside. */
export interface Deferred<Value> {
  readonly promise: Promise<Value>
  resolve(value: Value): void
  reject(error: unknown): void
}

export function createDeferred<Value = void>(): Deferred<Value> {
  // The Promise constructor runs its callback synchronously, so `settle` is assigned before the
  // object is built, and the cast below holds.
  let settle: Omit<Deferred<Value>, 'promise'> | undefined
  const promise = new Promise<Value>((resolve, reject) => {
    settle = { resolve, reject }
  })
  return { promise, ...(settle as Omit<Deferred<Value>, 'promise'>) }
}
