import x11 from 'x11'
import type { ShortcutKey } from '#shared/voice-input-domain/shortcut-chord'
import type { Display } from '../lib/x11/display'
import { KEYSYM, type Keyboard, readKeyboard } from '../lib/x11/keyboard'

/** A key as the listener sees it. Keys that cannot be part of a chord still count: they stop it from matching. */
export type PressedKey = ShortcutKey | 'escape' | 'return' | 'other'

/** What laptops send for their Fn key. */
const LAPTOP_FN_KEYCODE = 151
const KEYCODE_LIMIT = 256

const NAMES = new Map<number, PressedKey>([
  [KEYSYM.escape, 'escape'],
  [KEYSYM.returnKey, 'return'],
  [KEYSYM.space, 'space'],
  [KEYSYM.controlLeft, 'control'],
  [KEYSYM.controlRight, 'control'],
  [KEYSYM.altLeft, 'option'],
  [KEYSYM.altRight, 'option'],
  [KEYSYM.metaLeft, 'option'],
  [KEYSYM.metaRight, 'option'],
  [KEYSYM.shiftLeft, 'shift'],
  [KEYSYM.shiftRight, 'shift'],
  [KEYSYM.superLeft, 'command'],
  [KEYSYM.superRight, 'command'],
  ...Array.from(
    'abcdefghijklmnopqrstuvwxyz',
    (letter) => [letter.charCodeAt(0), `key_${letter}` as PressedKey] as const,
  ),
  ...Array.from('0123456789', (digit) => [digit.charCodeAt(0), `digit_${digit}` as PressedKey] as const),
  ...Array.from({ length: 20 }, (_, index) => [KEYSYM.f1 + index, `f${index + 1}` as PressedKey] as const),
])

/** The key that serves as Fn on keyboards without one, by its X11 name: `TESSALOOM_FN_KEY=Menu`. */
function readFnKeysym(name = process.env.TESSALOOM_FN_KEY || 'Control_R'): number {
  const keysym = x11.keySyms[`XK_${name}`]
  if (!keysym) throw new Error(`TESSALOOM_FN_KEY: there is no key "${name}"`)
  return keysym.code
}

export interface KeyNames {
  nameOf(keycode: number): PressedKey
  keycodesOf(key: PressedKey): readonly number[]
  /** The modifier bits that these keys set together. */
  modifiersOf(keycodes: readonly number[]): number
}

function createKeyNames(keyboard: Keyboard, fnKeysym: number): KeyNames {
  const names = Array.from({ length: KEYCODE_LIMIT }, (_, keycode): PressedKey => {
    const keysym = keyboard.keysymOf(keycode)
    if (keycode === LAPTOP_FN_KEYCODE || keysym === fnKeysym) return 'fn'
    return NAMES.get(keysym) ?? 'other'
  })
  return {
    nameOf: (keycode) => names[keycode] ?? 'other',
    keycodesOf: (key) => names.flatMap((name, keycode) => (name === key ? [keycode] : [])),
    modifiersOf: (keycodes) => keycodes.reduce((mask, keycode) => mask | keyboard.modifierOf(keycode), 0),
  }
}

/** Returns a getter for the current key names: the user may change the layout at any time. */
export async function followKeyNames(display: Display): Promise<() => KeyNames> {
  const fnKeysym = readFnKeysym()
  let names = createKeyNames(await readKeyboard(display), fnKeysym)
  display.onEvent((event) => {
    if (event.name !== 'MappingNotify') return
    void readKeyboard(display).then((keyboard) => {
      names = createKeyNames(keyboard, fnKeysym)
    })
  })
  return () => names
}
