/**
 * Keeps the time of each key's last passed report in a map that is ordered by age and bounded in
 * size.
 */
const MAX_REMEMBERED_KEYS = 200

/** Lets one report for each key through in every interval. */
export function createReportGate(intervalMs: number): (key: string) => boolean {
  const lastPassedAtMs = new Map<string, number>()
  return (key) => {
    const nowMs = performance.now()
    const passedAtMs = lastPassedAtMs.get(key)
    if (passedAtMs !== undefined && nowMs - passedAtMs < intervalMs) return false
    // Adding the key anew moves it to the end, so the first key passed longest ago.
    lastPassedAtMs.delete(key)
    lastPassedAtMs.set(key, nowMs)
    const [oldestKey] = lastPassedAtMs.keys()
    if (lastPassedAtMs.size > MAX_REMEMBERED_KEYS && oldestKey !== undefined) lastPassedAtMs.delete(oldestKey)
    return true
  }
}
