import type { PermissionKey } from './registry'

/** The features whose permissions the access window asks for. */
export const PERMISSION_ACCESS_CONTEXTS = ['voice-keyboard', 'recording'] as const

export type PermissionAccessContext = (typeof PERMISSION_ACCESS_CONTEXTS)[number]

/** What each feature needs, in the order in which the user is asked. */
export const PERMISSION_ACCESS_STEPS: Readonly<Record<PermissionAccessContext, readonly PermissionKey[]>> = {
  'voice-keyboard': ['accessibility', 'microphone'],
  recording: ['microphone', 'systemAudio'],
}

export function isPermissionAccessContext(value: unknown): value is PermissionAccessContext {
  return PERMISSION_ACCESS_CONTEXTS.includes(value as PermissionAccessContext)
}
