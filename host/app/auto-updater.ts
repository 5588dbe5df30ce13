import { record, registerTarget } from '../control/recorder'
import { HostEvent, HostObject } from '../host-object'
import { findManifest } from './app-paths'

interface ReleaseFeed {
  currentRelease: string
  releases: { version: string; updateTo: { name: string; notes: string; pub_date: string; url: string } }[]
}

/**
 * Reads a release feed and reports what it offers. Nothing is ever downloaded or installed. The feed is the one that
 * HOST_UPDATE_FEED names, since the application's own is for another platform.
 */
class AutoUpdater extends HostObject {
  setFeedURL({ url }: { url: string }): void {
    record('autoUpdater.setFeedURL', url)
  }

  checkForUpdates(): void {
    record('autoUpdater.checkForUpdates')
    this.check().catch((error: Error) => this.emit('error', error))
  }

  /** Fails, unless a program on the control socket plays the installation. */
  quitAndInstall(): void {
    record('autoUpdater.quitAndInstall')
    if (process.env.HOST_CONTROL) return
    setImmediate(() => this.emit('error', new Error('host: updates are not installed here')))
  }

  private async check(): Promise<void> {
    const address = process.env.HOST_UPDATE_FEED
    if (!address) throw new Error('host: HOST_UPDATE_FEED names no release feed')
    this.emit('checking-for-update')
    const response = await fetch(address)
    if (!response.ok) throw new Error(`The release feed answered with status ${response.status}`)
    const { currentRelease, releases } = (await response.json()) as ReleaseFeed
    const release = releases.find(({ version }) => version === currentRelease)?.updateTo
    if (release === undefined || currentRelease === findManifest(process.argv[1]).version) {
      this.emit('update-not-available')
      return
    }
    this.emit('update-available')
    // The real updater downloads meanwhile.
    setImmediate(() => {
      const { notes, name, pub_date: date, url } = release
      this.emit('update-downloaded', new HostEvent(), notes, name, new Date(date), url)
    })
  }
}

export const autoUpdater = new AutoUpdater()
registerTarget('autoUpdater', autoUpdater)
