import type { Display } from '../lib/x11/display'
import { KEYSYM, LOCK_STATES, readKeyboard } from '../lib/x11/keyboard'

const SHIFT = 1
const CONTROL = 4
export const PASTE_SHORTCUTS = [
  { keysym: KEYSYM.v, modifiers: CONTROL },
  { keysym: KEYSYM.v, modifiers: CONTROL | SHIFT },
  { keysym: KEYSYM.insert, modifiers: SHIFT },
]
const ASYNC = 1
const SYNC = 0
const REPLAY_KEYBOARD = 5
const CURRENT_TIME = 0

/**
 * Calls the listener when the user presses a paste shortcut. The active program gets the key only after that. Returns a
 * function that stops watching.
 */
export async function watchPasteShortcuts(display: Display, listener: () => Promise<void>): Promise<() => void> {
  const { client, root } = display
  const { keycodeOf } = await readKeyboard(display)
  const grabs = PASTE_SHORTCUTS.flatMap(({ keysym, modifiers }) => {
    const keycode = keycodeOf(keysym)
    return keycode === undefined ? [] : LOCK_STATES.map((lock) => ({ keycode, state: modifiers | lock }))
  })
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
