import { keyControl, keySpace } from '#renderer/messages/key-names'

/**
 * Whether the keyboard has a Command key. This asks the browser, not the platform environment: the application can be
 * told to behave as on macOS while it runs on a PC.
 */
export function hasMacKeyboard(): boolean {
  return /^(Mac|iP)/.test(navigator.platform)
}

/** Whether Command is held on a Mac, or Control on a PC. */
export function isCommandHeld({ metaKey, ctrlKey }: Pick<KeyboardEvent, 'metaKey' | 'ctrlKey'>): boolean {
  return hasMacKeyboard() ? metaKey && !ctrlKey : ctrlKey && !metaKey
}

/** Whether the event is Command (Control on a PC) with this lower-case key and no other modifier. */
export function isCommandChord(event: KeyboardEvent, key: string): boolean {
  return isCommandHeld(event) && !event.shiftKey && !event.altKey && event.key.toLowerCase() === key
}

type KeyCap = string | (() => string)

const KEY_CAPS: Readonly<Record<string, { mac: KeyCap; pc: KeyCap }>> = {
  mod: { mac: '⌘', pc: keyControl },
  ctrl: { mac: '⌃', pc: keyControl },
  shift: { mac: '⇧', pc: 'Shift' },
  alt: { mac: '⌥', pc: 'Alt' },
  enter: { mac: '↩', pc: 'Enter' },
  backspace: { mac: '⌫', pc: 'Backspace' },
  escape: { mac: 'Esc', pc: 'Esc' },
  Space: { mac: keySpace, pc: keySpace },
}

/** The label of a key on this keyboard. "mod" is Command or Control; unknown keys are returned unchanged. */
export function keyCap(key: string): string {
  const cap = KEY_CAPS[key]?.[hasMacKeyboard() ? 'mac' : 'pc'] ?? key
  return typeof cap === 'string' ? cap : cap()
}

/** "⌘K" on a Mac, "Ctrl K" on a PC. */
export function formatChord(keys: readonly string[]): string {
  return keys.map(keyCap).join(hasMacKeyboard() ? '' : ' ')
}
