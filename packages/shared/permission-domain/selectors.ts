import { isRefusal } from './readings'
import { PERMISSION_FACTS, type PermissionKey } from './registry'
import type { PermissionEntry } from './snapshot'

export type PermissionCardAction = 'done' | 'grant' | 'recheck' | 'restart'

/** What a permission's card offers; null where the permission does not exist and has no card. */
export function cardAction(
  key: PermissionKey,
  { reading, availability }: PermissionEntry,
): PermissionCardAction | null {
  if (reading === 'unsupported') return null
  switch (availability) {
    case 'not-applicable':
      return reading === 'granted' ? 'done' : 'grant'
    case 'available':
      return 'done'
    case 'unavailable':
      return PERMISSION_FACTS[key].restartsAppAfterGrant ? 'restart' : 'grant'
    case 'unchecked':
      return reading === 'granted' ? 'recheck' : 'grant'
  }
}

export function isQueryableUnreadable(key: PermissionKey, { reading }: PermissionEntry): boolean {
  return PERMISSION_FACTS[key].queryable && reading === 'unreadable'
}

/** Whether the user should be warned, and not merely asked. */
export function needsPermissionAttention(key: PermissionKey, entry: PermissionEntry): boolean {
  return isRefusal(entry.reading) || isQueryableUnreadable(key, entry)
}
