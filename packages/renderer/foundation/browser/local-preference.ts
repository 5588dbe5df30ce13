// Even accessing the storage throws where the browser forbids it.
function openStorage(): Storage | null {
  try {
    return window.localStorage
  } catch {
    return null
  }
}

/** The stored text; null when there is none or the storage cannot be read. */
export function readLocalPreference(key: string): string | null {
  try {
    return openStorage()?.getItem(key) ?? null
  } catch {
    return null
  }
}

/** Stores the text, or removes the key for null. Returns whether it succeeded. */
export function writeLocalPreference(key: string, text: string | null): boolean {
  const storage = openStorage()
  if (storage === null) return false
  try {
    if (text === null) storage.removeItem(key)
    else storage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** The stored keys that start with the prefix. */
export function listLocalPreferenceKeys(prefix: string): string[] {
  const storage = openStorage()
  const keys = Array.from({ length: storage?.length ?? 0 }, (_, index) => storage?.key(index) ?? '')
  return keys.filter((key) => key.startsWith(prefix))
}
