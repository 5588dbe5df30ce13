import { record, recordOnly, recordQuestion } from '../control/recorder'
import { HostObject } from '../host-object'
import { keepOnMac } from '../mac-only'
import { followPrivacy, readPrivacy, writePrivacy } from './privacy'

const ACCESSIBILITY_CHANGED = 'com.apple.accessibility.api'

/** The macOS preferences that the privacy file covers. */
class SystemPreferences extends HostObject {
  getMediaAccessStatus(mediaType: string) {
    const status = readPrivacy(mediaType)
    return status === 'undetermined' ? 'not-determined' : status
  }

  /** The prompt is answered through the control socket, or by a change to the privacy file. */
  async askForMediaAccess(mediaType: string): Promise<boolean> {
    if (readPrivacy(mediaType) === 'undetermined') {
      let stopFollowing = () => {}
      const decided = new Promise<void>((resolve) => {
        stopFollowing = followPrivacy(mediaType, resolve)
      })
      const answered = recordQuestion('systemPreferences.askForMediaAccess', mediaType).then((isAllowed) =>
        writePrivacy(mediaType, isAllowed ? 'granted' : 'denied'),
      )
      await Promise.race([decided, answered])
      stopFollowing()
    }
    return readPrivacy(mediaType) === 'granted'
  }

  isTrustedAccessibilityClient(prompt: boolean): boolean {
    const isTrusted = readPrivacy('accessibility') === 'granted'
    if (prompt && !isTrusted) record('systemPreferences.isTrustedAccessibilityClient', { prompt })
    return isTrusted
  }

  subscribeNotification(
    event: string | null,
    callback: (event: string, info: Record<string, unknown>, object: string) => void,
  ): number {
    if (event !== ACCESSIBILITY_CHANGED) throw new Error(`host: the system notification ${event} is not available`)
    followPrivacy('accessibility', () => callback(event, {}, ''))
    // An id, with which nobody ends it.
    return 0
  }
}

recordOnly(SystemPreferences, ['setUserDefault'])
keepOnMac(SystemPreferences, [
  'getMediaAccessStatus',
  'askForMediaAccess',
  'isTrustedAccessibilityClient',
  'subscribeNotification',
  'setUserDefault',
])

export const systemPreferences = new SystemPreferences()
