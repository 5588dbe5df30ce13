/** Whether both hold the same JSON. Fast, because unchanged texts are the same string in memory. */
export function isSame(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return false
  if (Array.isArray(a)) return a.length === b.length && a.every((item, index) => isSame(item, b[index]))
  let difference = 0
  for (const key in a) {
    if (a[key] === undefined) continue
    if (!isSame(a[key], b[key])) return false
    difference += 1
  }
  for (const key in b) if (b[key] !== undefined) difference -= 1
  return difference === 0
}

export function copyOf<Value>(value: Value): Value
export function copyOf(value: unknown): unknown {
  if (!isObject(value)) return value
  if (Array.isArray(value)) return value.map(copyOf)
  const copy: Record<string, unknown> = Object.create(Object.getPrototypeOf(value))
  for (const key in value) if (value[key] !== undefined) copy[key] = copyOf(value[key])
  return copy
}

/** Makes the value what the copy is, and keeps its objects where possible, since a running job may hold them. */
export function restored(value: unknown, copy: unknown): unknown {
  if (!isObject(value) || !isObject(copy) || Array.isArray(value) !== Array.isArray(copy)) return copyOf(copy)
  if (Array.isArray(value)) value.length = (copy as unknown as unknown[]).length
  for (const key in value) if (copy[key] === undefined) delete value[key]
  for (const key in copy) value[key] = restored(value[key], copy[key])
  return value
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}
