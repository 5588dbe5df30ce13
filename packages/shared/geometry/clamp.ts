/** The nearest value between the two limits. Where the limits cross, the lower one holds. */
export function clamp(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high))
}
