/** The privacy permissions that the application can need, in the order in which they are read. */
export const PERMISSION_KEYS = ['microphone', 'accessibility', 'systemAudio', 'bluetooth', 'camera'] as const

export type PermissionKey = (typeof PERMISSION_KEYS)[number]

export interface PermissionFacts {
  /** Whether the system can be asked for the state of the permission. */
  readonly queryable: boolean
  readonly restartsAppAfterGrant: boolean
  /** Whether only the application's own evidence, such as a sample that is not silence, proves the grant. */
  readonly selfCheck: boolean
  /** An enhancement makes a feature better, but does not block it. */
  readonly accessRole: 'required' | 'enhancement'
}

const ASKED_OF_THE_SYSTEM: PermissionFacts = {
  queryable: true,
  restartsAppAfterGrant: false,
  selfCheck: false,
  accessRole: 'required',
}

export const PERMISSION_FACTS: Readonly<Record<PermissionKey, PermissionFacts>> = {
  microphone: ASKED_OF_THE_SYSTEM,
  accessibility: ASKED_OF_THE_SYSTEM,
  systemAudio: { queryable: false, restartsAppAfterGrant: true, selfCheck: true, accessRole: 'enhancement' },
  bluetooth: ASKED_OF_THE_SYSTEM,
  camera: ASKED_OF_THE_SYSTEM,
}

/** Makes a record with a value for each key, asking for them in the keys' order. */
export function byPermissionKey<Value>(read: (key: PermissionKey) => Value): Record<PermissionKey, Value> {
  return Object.fromEntries(PERMISSION_KEYS.map((key) => [key, read(key)])) as Record<PermissionKey, Value>
}
