import { createExternalStore, type ExternalStore } from './browser/external-store'
import { readLocalPreference, writeLocalPreference } from './browser/local-preference'

interface StoredSettingOptions<Value> {
  readonly key: string
  /** Gets the parsed JSON and returns undefined for a value that it does not accept. */
  readonly parse: (stored: unknown) => Value | undefined
  readonly fallback: Value
}

/** A setting of this device, stored as JSON. It follows changes made in other windows and never throws. */
export function createStoredSetting<Value>({
  key,
  parse,
  fallback,
}: StoredSettingOptions<Value>): ExternalStore<Value> {
  function read(): Value {
    const text = readLocalPreference(key)
    if (text === null) return fallback
    try {
      return parse(JSON.parse(text)) ?? fallback
    } catch {
      return fallback
    }
  }

  const store = createExternalStore(read())
  globalThis.window?.addEventListener('storage', (event) => {
    if (event.key === key || event.key === null) store.set(read())
  })

  return {
    ...store,
    set(value) {
      writeLocalPreference(key, JSON.stringify(value))
      store.set(value)
    },
  }
}
