/*
 * Shows the state of the desktop updater in one settings row, with a button for the step that is
 * possible now. Clicking only starts a check or an installation; progress and results come back
 * through the updater's snapshot, which redraws the row.
 */
import { getPlatform } from '#renderer/foundation/platform/platform'
import { usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import { canCheckForUpdates, canInstallUpdate, updateStatusTone } from '#renderer/foundation/updater/updater-rules'
import { useDesktopUpdater } from '#renderer/foundation/updater/updater-store'
import * as m from '#renderer/messages/updates'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { installUpdate } from '#renderer/shell/updates/install-update'
import { updateStatusText } from '#renderer/shell/updates/update-texts'
import { Button } from '#renderer/ui/button'

/**
 * The keys must match the tones that `updateStatusTone` returns. The default adds no class, so the
 * text keeps the row's own colour.
 */
const TONES = { success: 'text-success', error: 'text-destructive', default: '' }

/** A failed check shows in the updater's state. */
const check = () =>
  void getPlatform()
    .updater.check()
    .catch(() => {})

export function UpdatesRow() {
  const env = usePlatformEnv()
  const snapshot = useDesktopUpdater()
  // Installing takes precedence over checking. With updates turned off and nothing to install, the
  // row has no button at all.
  return (
    <SettingsRow
      label={m.updatesTitle()}
      liveDescription
      description={<span className={TONES[updateStatusTone(snapshot)]}>{updateStatusText(env, snapshot)}</span>}
      control={
        canInstallUpdate(env, snapshot) ? (
          <Button size="sm" onClick={() => void installUpdate()}>
            {m.updatesInstall()}
          </Button>
        ) : (
          snapshot.updatesEnabled && (
            <Button variant="outline" size="sm" disabled={!canCheckForUpdates(env, snapshot)} onClick={check}>
              {m.updatesCheck()}
            </Button>
          )
        )
      }
    />
  )
}
