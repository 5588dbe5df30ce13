import { useEffect, useId, useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import {
  type NotificationPermissionReading,
  readNotificationPermission,
  requestNotificationPermission,
} from '#renderer/foundation/notifications/notification-pacing'
import {
  showSystemNotification,
  systemNotificationSetting,
} from '#renderer/foundation/notifications/system-notification'
import { useIsDesktop, useIsMacDesktop } from '#renderer/foundation/platform/platform-env'
import * as m from '#renderer/messages/notifications'
import { permissionOpenSystemSettings } from '#renderer/messages/permission'
import { settingsNotifications } from '#renderer/messages/settings'
import { openSystemSettings } from '#renderer/permission/permission-client'
import { SettingsDivider, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { Switch } from '#renderer/ui/switch'

const NOTIFICATION_SETTINGS_URL = 'x-apple.systempreferences:com.apple.preference.notifications'

const HINTS: Readonly<Record<NotificationPermissionReading, () => string>> = {
  default: m.notificationsAskHint,
  granted: m.notificationsGrantedHint,
  denied: m.notificationsDeniedHint,
  unsupported: m.notificationsUnsupportedHint,
}

/** The browser's permission, read again when the user comes back from its settings. */
function useBrowserPermission() {
  const [permission, setPermission] = useState<NotificationPermissionReading>()
  useEffect(() => {
    const read = () => setPermission(readNotificationPermission())
    read()
    window.addEventListener('focus', read)
    return () => window.removeEventListener('focus', read)
  }, [])
  return [permission, setPermission] as const
}

export function NotificationsSection() {
  const isDesktop = useIsDesktop()
  const isMac = useIsMacDesktop()
  const isEnabled = useStore(systemNotificationSetting)
  const [permission, setPermission] = useBrowserPermission()
  const switchId = useId()
  const isGranted = isDesktop || permission === 'granted'
  const hint = isDesktop ? m.notificationsDesktopHint : permission && HINTS[permission]

  async function turn(isOn: boolean): Promise<void> {
    if (isOn && !isGranted) {
      const answer = await requestNotificationPermission()
      setPermission(answer)
      if (answer !== 'granted') return
    }
    systemNotificationSetting.set(isOn)
  }

  return (
    <SettingsSectionBlock title={settingsNotifications()}>
      <SettingsRow
        label={m.notificationsShow()}
        htmlFor={switchId}
        description={
          <>
            {isDesktop ? m.notificationsShowDetail() : m.notificationsShowDetailInBrowser()}
            {hint && <span className="block">{hint()}</span>}
          </>
        }
        control={
          <Switch
            id={switchId}
            checked={isEnabled && isGranted}
            disabled={!isGranted && permission !== 'default'}
            onCheckedChange={(isOn) => void turn(isOn)}
          />
        }
      />
      {isGranted && (
        <>
          <SettingsDivider />
          <div className="flex min-h-12 flex-wrap items-center justify-between gap-x-4 gap-y-2 py-3">
            <TestNotification isDesktop={isDesktop} />
            {isMac && (
              <Button variant="outline" onClick={() => openSystemSettings(NOTIFICATION_SETTINGS_URL)}>
                {permissionOpenSystemSettings()}
              </Button>
            )}
          </div>
        </>
      )}
    </SettingsSectionBlock>
  )
}

function TestNotification({ isDesktop }: { isDesktop: boolean }) {
  const [result, setResult] = useState<'sent' | 'failed'>()

  async function send(): Promise<void> {
    setResult(undefined)
    const isShown = await showSystemNotification({
      title: m.notificationsTestTitle(),
      description: m.notificationsTestText(),
    })
    setResult(isShown ? 'sent' : 'failed')
  }

  const sentText = isDesktop ? m.notificationsTestSent : m.notificationsTestSentByBrowser
  return (
    <div className="min-w-0 flex-1">
      <Button variant="outline" onClick={() => void send()}>
        {m.notificationsTest()}
      </Button>
      <div aria-live="polite" className="text-xs/4.25 text-muted-foreground not-empty:mt-1.5">
        {result && (
          <p data-slot="notification-test-result" className={result === 'failed' ? 'text-destructive' : undefined}>
            {result === 'failed' ? m.notificationsTestFailed() : sentText()}
          </p>
        )}
      </div>
    </div>
  )
}
