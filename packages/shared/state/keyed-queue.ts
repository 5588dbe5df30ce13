export type KeyedQueue = <T>(key: string, task: () => Promise<T>) => Promise<T>

/** Runs the tasks of one key one after another, in the order they came; keys do not wait for each other. */
export function createKeyedQueue(): KeyedQueue {
  const tails = new Map<string, Promise<unknown>>()

  return function enqueue<T>(key: string, task: () => Promise<T>): Promise<T> {
    const before = tails.get(key) ?? Promise.resolve()
    // The task runs even if the previous one failed; that failure went to its own caller.
    const result = before.then(task, task)
    const forget = () => {
      if (tails.get(key) === result) tails.delete(key)
    }
    tails.set(key, result)
    result.then(forget, forget)
    return result
  }
}
