import { isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import { MaterialSymbolIconTranslate } from '#renderer/icons/audio-icons'
import { InterfaceIconAppearance } from '#renderer/icons/interface-icons'
import { useLocale } from '#renderer/messages/locale'
import { getLocaleLabel } from '#renderer/messages/locale-labels'
import * as m from '#renderer/messages/settings'
import { SettingsDivider, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#renderer/ui/select'
import { toastApi } from '#renderer/ui/toast-api'
import type { AppLocale } from '#shared/identity/app-locale'
import { ThemeSegmentedControl } from './theme-segmented-control'

function LanguageControl() {
  const { locale, availableLocales, changeLocale } = useLocale()
  const items = availableLocales.map((value) => ({ value, label: getLocaleLabel(value).nativeName }))

  function choose(next: AppLocale | null): void {
    if (next === null || next === locale) return
    changeLocale(next).catch((error: unknown) => {
      // Cancelled means that the user chose to stay in a window with unsaved work.
      if (!isCancelledOperation(error)) toastApi.error(m.settingsSaveFailed())
    })
  }
  return (
    <Select items={items} value={locale} onValueChange={choose}>
      <SelectTrigger aria-label={m.settingsLanguage()} className="w-40 text-row">
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end">
        {items.map(({ value, label }) => (
          <SelectItem key={value} value={value} lang={value}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}

/** The system keeps showing the name that the application was started with. */
function AppNameNote() {
  const { displayName, launchDisplayName } = useLocale().desktopAppNames
  if (displayName === launchDisplayName) return null
  return (
    <p role="status" aria-live="polite" className="pb-3 text-xs text-muted-foreground">
      {m.settingsAppNameNote({ appName: displayName })}
    </p>
  )
}

export function AppearanceSection() {
  return (
    <SettingsSectionBlock title={m.settingsAppearance()}>
      <SettingsRow icon={InterfaceIconAppearance} label={m.settingsTheme()} control={<ThemeSegmentedControl />} />
      <SettingsDivider />
      <SettingsRow icon={MaterialSymbolIconTranslate} label={m.settingsLanguage()} control={<LanguageControl />} />
      <AppNameNote />
    </SettingsSectionBlock>
  )
}
