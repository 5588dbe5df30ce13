import { claimNotificationOnce, notifyWhenAway } from '#renderer/foundation/notifications/notification-pacing'
import { updatesPromptTitle, updatesVersionReady } from '#renderer/messages/updates'
import type { UpdaterSnapshot } from '#shared/ipc/updater'

/** Announces an update that is ready, once per version. */
export async function notifyAboutAppUpdate({ phase, availableVersion: version }: UpdaterSnapshot): Promise<void> {
  if (phase !== 'downloaded' || version === undefined || !claimNotificationOnce(`app-update:${version}`)) return
  const text = { title: updatesPromptTitle(), description: updatesVersionReady({ version }) }
  // The page offers the update as well.
  await notifyWhenAway(text, { kind: 'app-update' }, true)
}
