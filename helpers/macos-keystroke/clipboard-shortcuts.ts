import type { XInput } from 'x11'
import { ask, type Display } from '../lib/x11/display'
import { KEYSYM, type Keyboard, LOCK_STATES, readKeyboard } from '../lib/x11/keyboard'

interface Shortcut {
  readonly keysym: number
  readonly modifiers: number
  /** With Shift or Alt as well, it is another shortcut. */
  readonly isExact?: true
}

const SHIFT = 1
const CONTROL = 4
const ALT = 8
export const COPY_SHORTCUTS: readonly Shortcut[] = [
  { keysym: KEYSYM.c, modifiers: CONTROL, isExact: true },
  { keysym: KEYSYM.x, modifiers: CONTROL, isExact: true },
]
export const PASTE_SHORTCUTS: readonly Shortcut[] = [
  { keysym: KEYSYM.v, modifiers: CONTROL },
  { keysym: KEYSYM.v, modifiers: CONTROL | SHIFT },
  { keysym: KEYSYM.insert, modifiers: SHIFT },
]
const ASYNC = 1
const SYNC = 0
const REPLAY_KEYBOARD = 5
const CURRENT_TIME = 0

/** Programs know their shortcuts also while the user writes in another alphabet. */
const findKeys = ({ keycodesOf }: Keyboard, shortcuts: readonly Shortcut[]) =>
  shortcuts.flatMap((shortcut) => keycodesOf(shortcut.keysym).map((keycode) => ({ ...shortcut, keycode })))

/** Calls the listener whenever one of the shortcuts is pressed. */
export async function followShortcuts(
  display: Display,
  shortcuts: readonly Shortcut[],
  listener: () => void,
): Promise<void> {
  const [input, keyboard] = await Promise.all([
    ask<XInput>((done) => display.client.require('xinput', done)),
    readKeyboard(display),
  ])
  const keys = findKeys(keyboard, shortcuts)
  let held = 0
  display.onEvent(({ name, detail }) => {
    const pressed = Number(detail)
    if (name === 'XIRawKeyRelease') held &= ~keyboard.modifierOf(pressed)
    if (name !== 'XIRawKeyPress') return
    held |= keyboard.modifierOf(pressed)
    const isHeld = ({ modifiers, isExact }: Shortcut) =>
      (held & (isExact ? SHIFT | CONTROL | ALT : modifiers)) === modifiers
    if (keys.some((key) => key.keycode === pressed && isHeld(key))) listener()
  })
  const mask = input.EventMask.RawKeyPress | input.EventMask.RawKeyRelease
  input.XISelectEvents(display.root, { deviceId: input.AllMasterDevices, mask })
}

/**
 * Calls the listener when the user presses a paste shortcut. The active program gets the key only after that. Returns a
 * function that stops watching.
 */
export async function watchPasteShortcuts(display: Display, listener: () => Promise<void>): Promise<() => void> {
  const { client, root } = display
  const grabs = findKeys(await readKeyboard(display), PASTE_SHORTCUTS).flatMap(({ keycode, modifiers }) =>
    LOCK_STATES.map((lock) => ({ keycode, state: modifiers | lock })),
  )
  const passOn = () => client.AllowEvents(REPLAY_KEYBOARD, CURRENT_TIME)
  const off = display.onEvent((event) => {
    if (event.name !== 'KeyPress') return
    void listener().then(passOn)
  })
  for (const { keycode, state } of grabs) client.GrabKey(root, 0, state, keycode, ASYNC, SYNC)

  return () => {
    off()
    for (const { keycode, state } of grabs) client.UngrabKey(root, keycode, state)
    // A shortcut pressed just before holds the keyboard until its key is passed on.
    passOn()
  }
}
