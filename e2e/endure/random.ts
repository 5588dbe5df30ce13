/**
 * Turns a seed into a sequence of fractions from 0 up to, but not including, 1.
 */
export type Random = ReturnType<typeof createRandom>

/** Repeatable choices: the same seed gives the same ones. */
export function createRandom(seed: number) {
  let state = seed

  function next(): number {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  return {
    // The upper bound is excluded: between(0, 4000) gives whole numbers from 0 to 3999.
    between: (low: number, high: number) => Math.floor(low + next() * (high - low)),
    pick: <Value>(values: readonly Value[]): Value => values[Math.floor(next() * values.length)] as Value,
  }
}
