/*
 * Builds the help and about page: a card with the app's name and version, the update row, and a
 * help block on Mac desktops only. Everything shown here comes from the platform environment and
 * the current locale, so there is no loading state, while the update row follows the updater by
 * itself.
 */
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import { isMacDesktop, usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import { isPreviewBuildVersion } from '#renderer/foundation/updater/updater-rules'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/settings'
import { updatesPreviewBuild } from '#renderer/messages/updates'
import { voiceSettingsReplayLength } from '#renderer/messages/voice-input-settings'
import { SettingsDivider, SettingsLinkRow, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsCard, SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { StageBadge } from '#renderer/ui/stage-badge'
import { practiseVoiceKeyboard } from '#renderer/voice-input/settings/voice-keyboard-actions'
import { UpdatesRow } from './updates-row'

export function HelpAboutSection() {
  // One environment value decides the version text, the preview badge and whether the help block
  // appears.
  const env = usePlatformEnv()
  // The name depends on the locale and is used twice, as the heading and in the copied text: a
  // name `App` at version `1.2.0` is copied as `App 1.2.0`. The icon has an empty alt text because
  // this name stands right beside it. The promises of the click handlers are dropped with `void`,
  // so nothing on this page waits for them.
  const { displayName } = useLocale().desktopAppNames
  return (
    <SettingsSectionBody loading={false}>
      <SettingsCard className="flex items-center gap-4 py-4">
        <img src="/assets/icons/favicon-192.png" alt="" width="56" height="56" className="rounded-xl" />
        <div className="min-w-0 flex-1">
          <h2 className="font-serif text-xl font-semibold">{displayName}</h2>
          <p className="flex flex-wrap items-center gap-2 text-xs text-muted-foreground tabular-nums">
            {m.settingsVersion({ version: env.version })}
            {isPreviewBuildVersion(env.version) && <StageBadge>{updatesPreviewBuild()}</StageBadge>}
          </p>
        </div>
        <Button variant="outline" onClick={() => void copyWithToast(`${displayName} ${env.version}`)}>
          {m.settingsCopyVersion()}
        </Button>
      </SettingsCard>
      <SettingsCard>
        <UpdatesRow />
      </SettingsCard>
      {isMacDesktop(env) && (
        <SettingsSectionBlock title={m.settingsHelp()} preserveCase>
          <SettingsLinkRow
            label={m.settingsHelpGuide()}
            value={voiceSettingsReplayLength()}
            onClick={() => void practiseVoiceKeyboard()}
          />
          <SettingsDivider />
          <SettingsRow label={m.settingsHelpHistory()} description={m.settingsHelpHistoryDetail()} />
        </SettingsSectionBlock>
      )}
    </SettingsSectionBody>
  )
}
