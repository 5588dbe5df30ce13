/** Everything that the backend stores for one account, as plain JSON. Each area adds its fields in its `area.ts`. */
// biome-ignore lint/suspicious/noEmptyInterface: the areas augment it
export interface AccountData {}

/** A map whose keys come from clients: here "constructor" is a key like any other. */
export function createRecord<Value>(): Record<string, Value> {
  return Object.create(null)
}

/** Parses JSON so that its objects have no prototype either. */
export function parseRecords(text: string) {
  const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)
  return JSON.parse(text, (_, value) => (isObject(value) ? Object.assign(createRecord(), value) : value))
}
