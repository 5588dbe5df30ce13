import type { PermissionReading } from './readings'
import { byPermissionKey, PERMISSION_FACTS, type PermissionKey } from './registry'

/** What the application's own evidence says; "not-applicable" for permissions that need none. */
export const PERMISSION_AVAILABILITY_VALUES = ['not-applicable', 'unchecked', 'available', 'unavailable'] as const

export type PermissionAvailability = (typeof PERMISSION_AVAILABILITY_VALUES)[number]

export interface PermissionEntry {
  readonly reading: PermissionReading
  readonly availability: PermissionAvailability
}

/** All permissions at one moment. An unchanged snapshot keeps its identity. */
export interface PermissionSnapshot {
  readonly entries: Readonly<Record<PermissionKey, PermissionEntry>>
}

export function unreadableEntry(key: PermissionKey): PermissionEntry {
  return { reading: 'unreadable', availability: PERMISSION_FACTS[key].selfCheck ? 'unchecked' : 'not-applicable' }
}

/** A snapshot of the given readings; a key without one does not exist here. */
export function claimedSnapshot(claimed: Partial<Record<PermissionKey, PermissionReading>>): PermissionSnapshot {
  return {
    entries: byPermissionKey((key) => ({ ...unreadableEntry(key), reading: claimed[key] ?? 'unsupported' })),
  }
}

/** What is known before anything was read. */
export function unreadableSnapshot(): PermissionSnapshot {
  return claimedSnapshot(byPermissionKey(() => 'unreadable'))
}
