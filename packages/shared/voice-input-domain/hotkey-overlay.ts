import { isLatchedSessionEscapeCancelable } from './session-selectors'
import type { VoiceInputState } from './session-state'

/** Which further keys the listener should watch. It sends the epoch back, so that a late press does not count. */
export type HotkeyOverlay =
  | { readonly kind: 'disabled' }
  | { readonly kind: 'none' }
  | { readonly kind: 'latched'; readonly sessionEpoch: number }
  | { readonly kind: 'handoff'; readonly handoffEpoch: number; readonly ttlMs: 0 }

/** What the key listener should watch beside the chords. */
export function projectHotkeyOverlay(
  state: VoiceInputState,
  { shortcutEnabled = true }: { readonly shortcutEnabled?: boolean } = {},
): HotkeyOverlay {
  if (!shortcutEnabled) return { kind: 'disabled' }
  if (state.toast?.kind === 'compose_unsupported') return { kind: 'handoff', handoffEpoch: state.toast.id, ttlMs: 0 }
  if (isLatchedSessionEscapeCancelable(state)) return { kind: 'latched', sessionEpoch: state.sessionSeq }
  return { kind: 'none' }
}
