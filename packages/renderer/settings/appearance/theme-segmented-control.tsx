import { useStore } from '#renderer/foundation/browser/use-store'
import { appThemeStore, setAppTheme } from '#renderer/foundation/theme/app-theme-store'
import { InterfaceIconAppearance, InterfaceIconMoon, InterfaceIconSun } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/settings'
import { Tooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'
import { SEGMENTED_TRACK, SegmentedHighlight } from '../segmented-highlight'

const THEMES = [
  { theme: 'system', name: m.settingsThemeSystem, Icon: InterfaceIconAppearance },
  { theme: 'light', name: m.settingsThemeLight, Icon: InterfaceIconSun },
  { theme: 'dark', name: m.settingsThemeDark, Icon: InterfaceIconMoon },
] as const

export function ThemeSegmentedControl() {
  const current = useStore(appThemeStore)
  return (
    <div role="radiogroup" aria-label={m.settingsTheme()} className={SEGMENTED_TRACK}>
      <SegmentedHighlight index={THEMES.findIndex(({ theme }) => theme === current)} count={THEMES.length} />
      {THEMES.map(({ theme, name, Icon }) => (
        <Tooltip key={theme} delay={300}>
          <TooltipTrigger asChild>
            <label className="relative grid h-6 w-10 place-items-center rounded-sm text-muted-foreground outline-ring has-checked:text-foreground has-focus-visible:outline-2">
              <Icon className="size-4" />
              <input
                type="radio"
                name="theme"
                value={theme}
                aria-label={name()}
                checked={theme === current}
                className="absolute inset-0 size-full appearance-none opacity-0"
                onChange={() => setAppTheme(theme)}
              />
            </label>
          </TooltipTrigger>
          <TooltipContent side="bottom" sideOffset={8}>
            {name()}
          </TooltipContent>
        </Tooltip>
      ))}
    </div>
  )
}
