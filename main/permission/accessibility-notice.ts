/*
 * On macOS, turns the system's accessibility notification into a delayed re-read of that
 * permission; on other systems it does nothing.
 */
import type { SystemPreferences } from 'electron'
import type { Os } from '#main/lib/host-platform'
import type { PermissionKey } from '#shared/permission-domain/registry'
import { TIMING } from '#shared/permission-domain/timing'

/** Re-reads the accessibility permission whenever the system announces a trust change. */
export function subscribeAccessibilityNotice(
  os: Os,
  systemPreferences: Pick<SystemPreferences, 'subscribeNotification'>,
  refresh: (key: PermissionKey) => void,
): void {
  if (os !== 'mac') return
  systemPreferences.subscribeNotification('com.apple.accessibility.api', () => {
    // Each notice sets its own timer, so several in a row cause several reads.
    setTimeout(() => refresh('accessibility'), TIMING.accessibilityNoticeSettleMs)
  })
}
