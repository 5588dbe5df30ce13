import { hasMacKeyboard } from '#renderer/foundation/browser/keyboard-chords'
import { keyControl, keyRightControl, keySpace } from '#renderer/messages/key-names'
import {
  SHORTCUT_KEYS,
  type ShortcutKey,
  type VoiceInputActivationShortcut,
} from '#shared/voice-input-domain/shortcut-chord'

const SPECIAL_LABELS: Partial<Record<ShortcutKey, string>> = {
  fn: 'fn',
  control: '⌃',
  option: '⌥',
  shift: '⇧',
  command: '⌘',
}

const PC_LABELS: Partial<Record<ShortcutKey, string>> = {
  option: 'Alt',
  shift: 'Shift',
  command: 'Super',
}

// Letters, digits and function keys are written as they are printed: `key_a` is "A", `f5` is "F5".
const toPrintedLabel = (key: ShortcutKey) => key.replace(/^(key|digit)_/, '').toUpperCase()

const SHORTCUT_KEY_LABELS = new Map(SHORTCUT_KEYS.map((key) => [key, SPECIAL_LABELS[key] ?? toPrintedLabel(key)]))

export function getShortcutKeyLabels(keys: readonly ShortcutKey[]): string[] {
  // A PC's own Fn key rarely reaches the system, so the key listener reports the right Ctrl key as Fn.
  const overrides: typeof PC_LABELS = {
    space: keySpace(),
    ...(!hasMacKeyboard() && { ...PC_LABELS, control: keyControl(), fn: keyRightControl() }),
  }
  return keys.map((key) => overrides[key] ?? SHORTCUT_KEY_LABELS.get(key) ?? '')
}

export function getActivationShortcutLabels({ keys }: VoiceInputActivationShortcut): string[] {
  return getShortcutKeyLabels(keys)
}

/** The chord as part of a sentence: "⌘ + ⇧ + K". */
export function formatActivationShortcut(shortcut: VoiceInputActivationShortcut): string {
  return getActivationShortcutLabels(shortcut).join(' + ')
}
