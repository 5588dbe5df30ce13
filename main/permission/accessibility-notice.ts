import type { SystemPreferences } from 'electron'
import type { Os } from '#main/lib/host-platform'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { TIMING } from '#shared/permission-domain/timing'

/** Has the accessibility permission read again whenever the system tells that some program's trust has changed. */
export function subscribeAccessibilityNotice(
  os: Os,
  systemPreferences: Pick<SystemPreferences, 'subscribeNotification'>,
  refresh: (key: PermissionKey) => void,
): void {
  if (os !== 'mac') return
  systemPreferences.subscribeNotification('com.apple.accessibility.api', () => {
    setTimeout(() => refresh('accessibility'), TIMING.accessibilityNoticeSettleMs)
  })
}
