import { SHORTCUT_KEYS, type ShortcutKey, validateShortcutSpec } from '#shared/voice-input-domain/shortcut-chord'
import type { PressedKey } from './key-names'
import type { CaptureOverlay, ListenerEvent, ListenerPolicy } from './listener-protocol'

const SHORTCUT_KEY_SET: ReadonlySet<PressedKey> = new Set(SHORTCUT_KEYS)
const isShortcutKey = (key: PressedKey): key is ShortcutKey => SHORTCUT_KEY_SET.has(key)

export interface ChordCapture {
  press(keycode: number, key: PressedKey): void
  release(keycode: number): void
  dispose(): void
}

/** Captures the next chord for a slot: all keys that are down together when the first of them is released. */
export function createChordCapture(
  overlay: CaptureOverlay,
  slots: ListenerPolicy['slots'],
  report: (event: ListenerEvent) => void,
): ChordCapture {
  const { captureId, slot } = overlay
  const held = new Map<number, PressedKey>()
  /** Keys of an already evaluated chord that have not been released yet. */
  let isReleasing = false
  let isOver = false
  const timer = setTimeout(() => cancel('timeout'), overlay.timeoutMs)

  function finish(event: ListenerEvent): void {
    isOver = true
    clearTimeout(timer)
    report(event)
  }

  function cancel(reason: 'escape' | 'timeout'): void {
    finish({ family: 'capture', type: 'capture_cancelled', captureId, slot, reason })
  }

  function preview(): void {
    const keys = [...new Set(held.values())].filter(isShortcutKey)
    report({ family: 'capture', type: 'capture_preview', captureId, slot, keys })
  }

  function judge(): void {
    const other = slots[slot === 'dictation' ? 'assistant' : 'dictation']
    const otherSlot = overlay.allowSlotConflict || other === null ? null : { keys: other }
    const result = validateShortcutSpec([...held.values()], { otherSlot, isPc: true })
    if (result.valid) finish({ family: 'capture', type: 'capture_completed', captureId, slot, keys: result.chord.keys })
    else report({ family: 'capture', type: 'capture_rejected', captureId, slot, reason: result.reason })
  }

  return {
    press(keycode, key) {
      if (isOver || held.has(keycode)) return
      if (key === 'escape') {
        cancel('escape')
        return
      }
      isReleasing = false
      held.set(keycode, key)
      preview()
    },
    release(keycode) {
      if (isOver || !held.has(keycode)) return
      if (!isReleasing) judge()
      isReleasing = true
      held.delete(keycode)
      // A preview with keys counts as a new attempt, and would replace the reason for a rejection at once.
      if (!isOver && held.size === 0) preview()
    },
    dispose() {
      isOver = true
      clearTimeout(timer)
    },
  }
}
