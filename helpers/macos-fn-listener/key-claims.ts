import { ask, type Display } from '../lib/x11/display'
import { isDown } from '../lib/x11/keyboard'

const LOCK = 2
const NUM_LOCK = 16
/** A claim holds for one state of the modifiers, and Caps Lock and Num Lock count as such. */
const LOCK_STATES = [0, LOCK, NUM_LOCK, LOCK | NUM_LOCK]
const ASYNC = 1
const CURRENT_TIME = 0

interface Claim {
  readonly keycode: number
  readonly state: number
}

export interface KeyClaims {
  /** From now on these keys, pressed together with these modifiers or without any, reach no other program. */
  set(keycodes: readonly number[], modifiers: number): void
}

/** `onRelease` hears of the releases that a claim keeps from everybody else, the followers of raw keys included. */
export function createKeyClaims({ client, root, onEvent }: Display, onRelease: (keycode: number) => void): KeyClaims {
  const claimed = new Map<string, Claim>()

  // A key that repeats itself seems to be released each time, though it is still down.
  async function reportRelease(keycode: number): Promise<void> {
    const keymap = await ask<Buffer>((done) => client.QueryKeymap(done))
    if (!isDown(keymap, keycode)) onRelease(keycode)
  }

  // A claimed key that is pressed takes the whole keyboard with it until it is released. Giving the keyboard back at once
  // lets the user type on, and lets our own copy command reach the program in front.
  onEvent((event) => {
    if (event.name === 'KeyPress') client.UngrabKeyboard(CURRENT_TIME)
    if (event.name === 'KeyRelease') void reportRelease(Number(event.keycode))
  })

  return {
    set(keycodes, modifiers) {
      const wanted = new Map<string, Claim>(
        keycodes.flatMap((keycode) =>
          [...new Set([0, modifiers])].flatMap((base) =>
            LOCK_STATES.map((lock) => [`${keycode}+${base | lock}`, { keycode, state: base | lock }] as const),
          ),
        ),
      )
      for (const [id, { keycode, state }] of wanted) {
        if (!claimed.has(id)) client.GrabKey(root, 0, state, keycode, ASYNC, ASYNC)
        claimed.set(id, { keycode, state })
      }
      for (const [id, { keycode, state }] of claimed) {
        if (wanted.has(id)) continue
        client.UngrabKey(root, keycode, state)
        claimed.delete(id)
      }
    },
  }
}
