/** Whether the value is mere keys and values, such as parsed JSON or options, from whichever realm it comes. */
export function isPlainRecord(value: object): value is Record<string, unknown> {
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === null || Object.getPrototypeOf(prototype) === null
}

/** A placeholder for a non-plain object: an error, a date, a buffer, a class instance. */
export function describeUnserializable(value: object): string {
  const name: unknown = value.constructor?.name
  return `[Unserializable:${typeof name === 'string' && name !== '' ? name : 'Unknown'}]`
}
