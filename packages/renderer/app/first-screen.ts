import { readLocalPreference } from '#renderer/foundation/browser/local-preference'
import { TOKEN_STORAGE_KEY } from '#renderer/foundation/session/create-session'

// Imported first, so that the first screen loads while the page starts and asks the core for the token.
if (location.pathname === '/') {
  const screens =
    readLocalPreference(TOKEN_STORAGE_KEY) === null
      ? [import('#renderer/auth/sign-in-page')]
      : [import('#renderer/shell/signed-in/authenticated-layout'), import('#renderer/chat/surface/chat-page')]
  // The routes load them again when they are wanted, and deal with a failure.
  void Promise.allSettled(screens)
}
