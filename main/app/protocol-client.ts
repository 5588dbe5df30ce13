import path from 'node:path'
import type { App } from 'electron'
import type { Os } from '#main/lib/host-platform'
import type { MainLogger } from '#main/lib/logger'
import { APP_PROTOCOL } from '#shared/identity/app-protocol'

/** Registers this application as the handler for our URL scheme. */
export function registerDesktopProtocolClient(
  app: Pick<App, 'setAsDefaultProtocolClient'>,
  nativeOs: Os,
  log: MainLogger,
): void {
  try {
    if (!process.defaultApp) {
      app.setAsDefaultProtocolClient(APP_PROTOCOL)
      return
    }
    // macOS would register the launcher itself, which every link then opens without our code.
    if (nativeOs === 'mac') return
    // A development launcher runs the entry script, so the system must start it with that script again.
    const entry = process.argv[1]
    if (entry !== undefined) app.setAsDefaultProtocolClient(APP_PROTOCOL, process.execPath, [path.resolve(entry)])
  } catch (error) {
    log.warn('desktop', 'Failed to register app URL protocol', { error: String(error) })
  }
}
