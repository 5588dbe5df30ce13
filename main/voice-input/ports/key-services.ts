import type { HotkeyOverlay } from '#shared/voice-input-domain/hotkey-overlay'
import type { VoiceInputShortcutCancelReason } from '#shared/voice-input-domain/key-listener-vocabulary'
import type { ShortcutSlotId, VoiceInputShortcutSlots } from '#shared/voice-input-domain/shortcut-chord'

/** The key listener's desired state, sent after every session event. */
export interface HotkeyDesiredState {
  readonly active: boolean
  readonly permissionAllowed: boolean
  readonly slots: VoiceInputShortcutSlots
  readonly overlay: HotkeyOverlay
}

export interface HotkeyCoordinator {
  reconcile(desired: HotkeyDesiredState): void
}

/** `ts` is wall-clock time; an epoch names the session that the listener knew when the key was pressed. */
export type HotkeyGestureEvent =
  | {
      readonly type: 'shortcut_down'
      readonly ts: number
      readonly slot: ShortcutSlotId
      readonly activationTimestamp?: string
      readonly appName?: string
      readonly bundleId?: string
    }
  | { readonly type: 'shortcut_up'; readonly ts: number }
  | { readonly type: 'shortcut_cancelled'; readonly ts: number; readonly reason: VoiceInputShortcutCancelReason }
  | {
      readonly type: 'mode_toggle'
      readonly ts: number
      readonly activationTimestamp?: string
      readonly initialChord?: boolean
    }
  | {
      readonly type: 'latched_finish'
      readonly ts: number
      readonly sessionEpoch: number
      readonly activationTimestamp?: string
    }
  | { readonly type: 'escape_pressed'; readonly ts: number; readonly sessionEpoch: number }

/** The user takes the offer whose notice has this id. */
export interface HotkeyHandoffEvent {
  readonly type: 'handoff_confirm'
  readonly ts: number
  readonly handoffEpoch: number
}
