import { record, recordOnly, registerTarget } from '../control/recorder'
import { HostObject } from '../host-object'

/** Never finds an update; its events are triggered through the control socket. */
class AutoUpdater extends HostObject {
  private feedUrl = ''

  setFeedURL({ url }: { url: string }): void {
    this.feedUrl = url
    record('autoUpdater.setFeedURL', url)
  }

  getFeedURL(): string {
    return this.feedUrl
  }
}

recordOnly(AutoUpdater, ['checkForUpdates', 'quitAndInstall'])

export const autoUpdater = new AutoUpdater()
registerTarget('autoUpdater', autoUpdater)
