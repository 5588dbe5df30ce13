import { readLocalPreference } from '#renderer/foundation/browser/local-preference'
import { TOKEN_STORAGE_KEY } from '#renderer/foundation/session/create-session'

// Imported first, so that the sign-in screen loads while the page starts.
if (location.pathname === '/' && readLocalPreference(TOKEN_STORAGE_KEY) === null) {
  // The route loads it again when it is wanted, and deals with a failure.
  import('#renderer/auth/sign-in-page').catch(() => {})
}
