import { cardAction } from '#shared/permission-domain/selectors'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import type { NativeListenerStatus } from '#shared/voice-input-domain/session-events'

/** Whether the key listener can capture a chord now, and what the user can do if not. */
export type ShortcutCaptureAvailability =
  | { readonly status: 'disabled' }
  | { readonly status: 'permission_required' | 'ready'; readonly onOpenPermissionGuide: () => void }
  | { readonly status: 'listener_unready'; readonly onRecheck: () => void }
  | { readonly status: 'listener_recovering'; readonly onRetry: () => void }
  /** Another application on this desktop listens to the keys. */
  | { readonly status: 'taken'; readonly holder: string }

interface ListenerFacts {
  readonly enabled: boolean
  readonly permissionState: PermissionSnapshot | null
  readonly nativeListenerStatus: NativeListenerStatus
  readonly onOpenPermissionGuide: () => void
  readonly onRecheckAccessibility: () => void
  readonly onRetryListener: () => void
}

/** The permission reading counts before the listener's own status. */
export function resolveVoiceKeyboardListenerStatus(facts: ListenerFacts): ShortcutCaptureAvailability {
  const { enabled, permissionState, nativeListenerStatus, onOpenPermissionGuide } = facts
  const action = permissionState && cardAction('accessibility', permissionState.entries.accessibility)
  if (!enabled || action === null) return { status: 'disabled' }
  if (action === 'grant' || action === 'restart') return { status: 'permission_required', onOpenPermissionGuide }
  if (action === 'recheck') return { status: 'listener_unready', onRecheck: facts.onRecheckAccessibility }

  switch (nativeListenerStatus.kind) {
    case 'permission_error':
      return { status: 'permission_required', onOpenPermissionGuide }
    case 'starting':
    case 'error':
      return { status: 'listener_recovering', onRetry: facts.onRetryListener }
    case 'taken':
      return { status: 'taken', holder: nativeListenerStatus.message }
    case 'missing_binary':
      return { status: 'listener_unready', onRecheck: facts.onRecheckAccessibility }
    case 'idle':
    case 'ready':
      return { status: 'ready', onOpenPermissionGuide }
  }
}
