import { ask, type Display } from '../lib/x11/display'
import { isDown, LOCK_STATES } from '../lib/x11/keyboard'

const ASYNC = 1
const CURRENT_TIME = 0

interface Claim {
  readonly keycode: number
  readonly state: number
}

export interface KeyClaims {
  /** Grabs these keys, with these modifiers or with none, so that they reach no other program. */
  set(keycodes: readonly number[], modifiers: number): void
}

/** `onRelease` gets the releases that a grab hides from all other clients, including raw key listeners. */
export function createKeyClaims({ client, root, onEvent }: Display, onRelease: (keycode: number) => void): KeyClaims {
  const claimed = new Map<string, Claim>()

  // An auto-repeating key reports a release each time, although it is still down.
  async function reportRelease(keycode: number): Promise<void> {
    const keymap = await ask<Buffer>((done) => client.QueryKeymap(done))
    if (!isDown(keymap, keycode)) onRelease(keycode)
  }

  // Pressing a grabbed key grabs the whole keyboard until its release. Ungrabbing at once lets the user keep typing,
  // and lets our own copy shortcut reach the active program.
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
