/*
 * Turns the updater's snapshot into a sentence for the user. The platform and the build are
 * checked before the phase, so in a browser or a preview build the phase does not matter. The
 * downloading, downloaded and error phases have helpers, which work the version or the reason into
 * the text where they can.
 */
import type { PlatformEnv } from '#renderer/foundation/platform/platform'
import { isPreviewBuildVersion } from '#renderer/foundation/updater/updater-rules'
import * as m from '#renderer/messages/updates'
import { UPDATE_CHECK_TIMEOUT_MESSAGE, UPDATE_WINDOW_CLOSE_MESSAGE, type UpdaterSnapshot } from '#shared/ipc/updater'

export function readyText({ availableVersion }: UpdaterSnapshot): string {
  return availableVersion === undefined ? m.updatesReady() : m.updatesVersionReady({ version: availableVersion })
}

function downloadingText({ availableVersion }: UpdaterSnapshot): string {
  return availableVersion === undefined
    ? m.updatesDownloading()
    : m.updatesVersionDownloading({ version: availableVersion })
}

/** How the systems' updaters say that the network or the server cannot be reached. */
const NETWORK_FAILURE = /fetch failed|net::ERR_|ENOTFOUND|ECONN|offline|internet connection|could not connect/i

function failureText(reason = ''): string {
  if (reason === UPDATE_CHECK_TIMEOUT_MESSAGE) return m.updatesTimedOut()
  if (reason === UPDATE_WINDOW_CLOSE_MESSAGE) return m.updatesWindowsOpen()
  // Looks for fragments, so `net::ERR_TIMED_OUT` and `connect ECONNREFUSED` both count as
  // unreachable.
  if (NETWORK_FAILURE.test(reason)) return m.updatesUnreachable()
  return m.updatesFailed({ reason })
}

/** What the updater is doing, in a sentence. */
export function updateStatusText(env: PlatformEnv, snapshot: UpdaterSnapshot): string {
  if (env.target === 'web') return m.updatesInBrowser()
  if (isPreviewBuildVersion(env.version)) return m.updatesUnavailable()
  // There is no default, so with strict null checks a new phase fails to compile until it has a
  // sentence.
  switch (snapshot.phase) {
    case 'idle':
      return snapshot.updatesEnabled ? m.updatesIdle() : m.updatesUnavailable()
    case 'checking':
      return m.updatesChecking()
    case 'downloading':
      return downloadingText(snapshot)
    case 'downloaded':
      return readyText(snapshot)
    case 'installing':
      return m.updatesInstalling()
    case 'up-to-date':
      return m.updatesNewest()
    case 'error':
      return failureText(snapshot.lastError)
  }
}
