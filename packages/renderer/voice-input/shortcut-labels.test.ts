import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SHORTCUT_KEYS } from '#shared/voice-input-domain/shortcut-chord'
import { formatActivationShortcut, getShortcutKeyLabels } from './shortcut-labels'

beforeEach(() => void vi.stubGlobal('navigator', { platform: 'MacIntel' }))
afterEach(() => void vi.unstubAllGlobals())

test('a PC keyboard has its own names for the modifiers', () => {
  vi.stubGlobal('navigator', { platform: 'Linux x86_64' })
  expect(formatActivationShortcut({ keys: ['control', 'option', 'key_k'] })).toBe('Ctrl + Alt + K')
  expect(formatActivationShortcut({ keys: ['fn', 'space'] })).toBe('Right Ctrl + Space')
})

test('every key has the label that is printed on it', () => {
  expect(getShortcutKeyLabels(SHORTCUT_KEYS).join(' ')).toBe(
    'fn ⌃ ⌥ ⇧ ⌘ A B C D E F G H I J K L M N O P Q R S T U V W X Y Z 0 1 2 3 4 5 6 7 8 9 Space ' +
      'F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12 F13 F14 F15 F16 F17 F18 F19 F20',
  )
})

test('a chord in a sentence', () => {
  expect(formatActivationShortcut({ keys: ['command', 'shift', 'key_k'] })).toBe('⌘ + ⇧ + K')
  expect(formatActivationShortcut({ keys: ['fn'] })).toBe('fn')
})
