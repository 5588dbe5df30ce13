import type { PermissionReading } from './readings'

/** The system's answer to a request; deferred when it comes later, or by another way. */
export type PermissionVerdict = { readonly kind: 'deferred' } | { readonly kind: 'settled'; readonly granted: boolean }

export const DEFERRED_VERDICT: PermissionVerdict = { kind: 'deferred' }

export type PermissionGrantOutcome =
  | 'already-granted'
  | 'granted-after-prompt'
  | 'user-cancelled'
  | 'awaiting-system-answer'
  /** The system did not ask, so only its settings can change the answer. */
  | 'fell-through-to-deep-link'

/** Infers the outcome of a request from the readings before and after it. */
export function grantOutcome(before: PermissionReading, after: PermissionReading): PermissionGrantOutcome {
  if (before === 'granted') return 'already-granted'
  if (after === 'granted') return 'granted-after-prompt'
  if (before === 'not-determined' && after === 'denied') return 'user-cancelled'
  return 'fell-through-to-deep-link'
}

export function shouldDeepLink(outcome: PermissionGrantOutcome): boolean {
  return outcome === 'fell-through-to-deep-link'
}
