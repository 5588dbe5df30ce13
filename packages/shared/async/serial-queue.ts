/** Runs a task once all earlier ones have settled. A failure reaches only that task's caller. */
export type SerialQueue = <Value>(task: () => Value | Promise<Value>) => Promise<Value>

const ignore = () => {}

export function createSerialQueue(): SerialQueue {
  let tail: Promise<void> = Promise.resolve()
  return (task) => {
    const result = tail.then(task)
    tail = result.then(ignore, ignore)
    return result
  }
}
