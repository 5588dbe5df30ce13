import { SHORTCUT_SLOT_IDS, type ShortcutKey, type ShortcutSlotId } from '#shared/voice-input-domain/shortcut-chord'
import type { PressedKey } from './key-names'
import type { ListenerEvent, ListenerPolicy, PressOrigin } from './listener-protocol'

/**
 * For this long after a chord is pressed, the user may still be forming another one. After that, a stray key is ignored
 * and the dictation continues.
 */
export const CHORD_FORMING_MS = 500
/** Who still holds the keys this long after they have ended a hands-free take is speaking on. */
export const SPEAKING_ON_MS = 300

const MODIFIERS: ReadonlySet<PressedKey> = new Set(['fn', 'control', 'option', 'shift', 'command'])

/** What the currently held chord has started. */
type Gesture = { readonly slot: ShortcutSlotId; readonly keys: readonly ShortcutKey[] } & (
  | { readonly kind: 'hold'; readonly startedAtMs: number }
  | { readonly kind: 'probe'; readonly probeId: string }
  /** It has ended a hands-free take. */
  | { readonly kind: 'finish'; readonly press: KeyPress }
  /** The chord has had its effect; its release is not reported. */
  | { readonly kind: 'spent' }
)

interface KeyPress {
  readonly keycode: number
  readonly key: PressedKey
  /** In the X server's time: presses that are read together may not have happened together. */
  readonly atMs: number
  readonly origin: PressOrigin
}

export interface KeyGestures {
  apply(policy: ListenerPolicy): void
  press(press: KeyPress): void
  release(keycode: number): void
  /** Call it `SPEAKING_ON_MS` after the end of a hands-free take. Keys that are still down begin the next take. */
  speakOn(): void
  /** The keys that must not reach the active program now, since they would overwrite the user's selection. */
  claimedKeys(): ReadonlySet<PressedKey>
  heldKeycodes(): readonly number[]
}

/** Turns key presses and releases into gestures under the current policy. */
export function createKeyGestures(report: (event: ListenerEvent) => void): KeyGestures {
  const held = new Map<number, PressedKey>()
  let policy: ListenerPolicy = { slots: { dictation: [], assistant: null }, overlay: { kind: 'disabled' } }
  let gesture: Gesture | null = null
  let claimed: ReadonlySet<PressedKey> = new Set()

  const isHeld = (key: PressedKey) => [...held.values()].includes(key)

  function findHeldSlot(): { slot: ShortcutSlotId; keys: readonly ShortcutKey[] } | null {
    const pressed = new Set(held.values())
    for (const slot of SHORTCUT_SLOT_IDS) {
      const keys = policy.slots[slot]
      if (keys?.length === pressed.size && keys.every((key) => pressed.has(key))) return { slot, keys }
    }
    return null
  }

  function begin(press: KeyPress): void {
    const { atMs, origin } = press
    const found = findHeldSlot()
    if (!found) return
    const { overlay } = policy
    const { slot } = found
    switch (overlay.kind) {
      case 'none':
      // Who speaks on leaves the offer.
      case 'handoff':
        report({ family: 'gesture', type: 'shortcut_down', slot, initialMode: slot, ...origin })
        gesture = { ...found, kind: 'hold', startedAtMs: atMs }
        break
      case 'latched':
        report({ family: 'gesture', type: 'latched_finish', slot, sessionEpoch: overlay.sessionEpoch, ...origin })
        gesture = { ...found, kind: 'finish', press }
        break
      case 'probe':
        report({ family: 'probe', type: 'probe_down', probeId: overlay.probeId })
        gesture = { ...found, kind: 'probe', probeId: overlay.probeId }
        break
    }
  }

  function pressDuringHold(hold: Gesture & { kind: 'hold' }, { key, atMs, origin }: KeyPress): void {
    const { overlay } = policy
    if (key === 'return' && overlay.kind === 'handoff') {
      const { handoffEpoch } = overlay
      report({ family: 'handoff', type: 'handoff_confirm', slot: hold.slot, handoffEpoch, ...origin })
      gesture = { ...hold, kind: 'spent' }
      return
    }
    const isForming = atMs - hold.startedAtMs < CHORD_FORMING_MS
    if (key === 'space' && hold.keys.every((held) => MODIFIERS.has(held))) {
      const { activationTimestamp } = origin
      report({ family: 'gesture', type: 'mode_toggle', slot: hold.slot, activationTimestamp, initialChord: isForming })
      return
    }
    const grown = findHeldSlot()
    if (grown) {
      report({ family: 'gesture', type: 'shortcut_down', slot: grown.slot, initialMode: grown.slot, ...origin })
      gesture = { ...hold, ...grown }
    } else if (isForming) {
      report({ family: 'gesture', type: 'shortcut_cancelled', slot: hold.slot, reason: 'chord_disambiguated' })
      gesture = { ...hold, kind: 'spent' }
    }
  }

  function end(ended: Gesture): void {
    const { slot } = ended
    gesture = null
    if (ended.kind === 'hold') report({ family: 'gesture', type: 'shortcut_up', slot })
    if (ended.kind === 'probe') report({ family: 'probe', type: 'probe_up', probeId: ended.probeId })
  }

  function updateClaims(): void {
    const { slots, overlay } = policy
    // A held key auto-repeats, so it stays grabbed until it is released.
    const next = new Set([...claimed].filter(isHeld))
    if (overlay.kind === 'latched') next.add('escape')
    if (gesture?.kind === 'hold' && overlay.kind === 'handoff') next.add('return')
    if (gesture?.kind === 'hold' && gesture.keys.every((key) => MODIFIERS.has(key))) next.add('space')
    if (overlay.kind !== 'disabled' && overlay.kind !== 'capture') {
      for (const keys of [slots.dictation, slots.assistant ?? []]) {
        const ordinary = keys.find((key) => !MODIFIERS.has(key))
        if (ordinary && keys.every((key) => key === ordinary || isHeld(key))) next.add(ordinary)
      }
    }
    claimed = next
  }

  return {
    apply(next) {
      policy = next
      if (next.overlay.kind === 'disabled') gesture = null
      updateClaims()
    },
    press(press) {
      // A key that is held down repeats its press.
      if (held.has(press.keycode)) return
      held.set(press.keycode, press.key)

      const { overlay } = policy
      if (overlay.kind === 'latched' && press.key === 'escape') {
        report({ family: 'gesture', type: 'escape_pressed', sessionEpoch: overlay.sessionEpoch })
      } else if (gesture?.kind === 'hold') pressDuringHold(gesture, press)
      else if (gesture === null) begin(press)
      updateClaims()
    },
    release(keycode) {
      const key = held.get(keycode)
      if (key === undefined) return
      held.delete(keycode)
      if (gesture?.keys.some((part) => part === key) && !isHeld(key)) {
        // Whoever takes an offer may let go of Space before Return, which must still not reach the active program.
        const rest = gesture.kind === 'hold' && policy.overlay.kind === 'handoff' ? findHeldSlot() : null
        if (rest) gesture = { ...gesture, ...rest }
        else end(gesture)
      }
      updateClaims()
    },
    speakOn() {
      if (gesture?.kind !== 'finish' || !['none', 'handoff'].includes(policy.overlay.kind)) return
      begin({ ...gesture.press, atMs: gesture.press.atMs + SPEAKING_ON_MS })
      updateClaims()
    },
    claimedKeys: () => claimed,
    heldKeycodes: () => [...held.keys()],
  }
}
