import { readTokenDigest } from '#renderer/foundation/platform/token-mirror'

// Imported first, so that the first screen loads while the page starts and asks the core for the token.
if (location.pathname === '/') {
  const screens =
    readTokenDigest() === null
      ? [import('#renderer/auth/sign-in-page')]
      : [import('#renderer/workspace/signed-in/authenticated-layout'), import('#renderer/chat/surface/chat-page')]
  // The routes load them again when they are wanted, and deal with a failure.
  void Promise.allSettled(screens)
}
