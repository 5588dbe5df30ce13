const MAX_REPEATED_MEMBERS = 10_000

/** Returns whether an object with that many members may still be copied. */
export type RepeatGuard = (value: object, memberCount: number) => boolean

/**
 * Keeps a copy of a structure in proportion to the structure. An object that is reached on several ways is copied on
 * each of them; when such objects hold each other, the copies would multiply with every level.
 */
export function createRepeatGuard(): RepeatGuard {
  const seen = new Set<object>()
  let repeatedMembers = 0
  return (value, memberCount) => {
    if (!seen.has(value)) {
      seen.add(value)
      return true
    }
    repeatedMembers += memberCount + 1
    return repeatedMembers <= MAX_REPEATED_MEMBERS
  }
}
