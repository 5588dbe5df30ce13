import { writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { currentAccessToken, subscribeAccount } from '#renderer/foundation/session/session'
import type { Off } from '#shared/state/disposables'
import { leaveRegistry } from './leave-registry'

export interface UnsavedKeeper {
  /** To be called when the text may have changed after the session's end, or is no longer open. */
  update(): void
  dispose: Off
}

/**
 * Keeps an unsaved text on this device when the session ends, and while the window is left: Ctrl+C in a terminal and a
 * shutdown do not wait long for the user's answer, and nobody is asked about a text that is not on the screen. `read` returns null while nothing would be missed.
 */
export function createUnsavedKeeper(prefix: string, token: string, read: () => string | null): UnsavedKeeper {
  let isKeptForLeave = false

  function forget(): void {
    if (isKeptForLeave && currentAccessToken() === token) writeAccountScopedStorage(prefix, null, token)
    isKeptForLeave = false
  }

  function update(): void {
    const isSessionOver = currentAccessToken() !== token
    const isLeaving = leaveRegistry.leaving.get() !== null
    const text = isSessionOver || isLeaving ? read() : null
    if (text !== null) isKeptForLeave = writeAccountScopedStorage(prefix, text, token) && !isSessionOver
    else forget()
  }

  const offAccount = subscribeAccount(update)
  const offLeaving = leaveRegistry.leaving.subscribe(() => {
    if (currentAccessToken() === token) update()
  })
  return {
    update,
    dispose() {
      offAccount()
      offLeaving()
      forget()
    },
  }
}
