/*
 * Lets the user switch the language of the interface from a dropdown menu. The current locale, the
 * choices and the switch itself all come from useLocale; the component stores no selection, so the
 * trigger and the check mark follow the locale in force and not the last click.
 */
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import { useLocale } from '#renderer/messages/locale'
import { getLocaleLabel } from '#renderer/messages/locale-labels'
import * as m from '#renderer/messages/sign-in'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { AppLocale } from '#shared/identity/app-locale'
import { LanguageIcon } from './sign-in-icons'

interface LanguagePickerProps {
  /**
   * With full, the trigger becomes a bordered pill; with compact, it shows only icons. Its
   * aria-label contains the current language in each variant, so the compact one still has a name
   * for screen readers.
   */
  readonly variant?: 'minimal' | 'full' | 'compact'
  /**
   * Decides which name the trigger shows, and whether a menu entry may have a second line.
   */
  readonly showNativeNames?: boolean
  readonly align?: 'start' | 'center' | 'end'
  readonly className?: string
}

export function LanguagePicker({
  variant = 'minimal',
  showNativeNames = true,
  align = 'start',
  className,
}: LanguagePickerProps) {
  const { locale, availableLocales, changeLocale } = useLocale()
  // The trigger uses a single name: for a locale labelled Deutsch and German, that is Deutsch by
  // default and German when showNativeNames is false.
  const current = getLocaleLabel(locale)[showNativeNames ? 'nativeName' : 'name']

  // Starts the change without waiting for it. A rejection has to be caught here, since the click
  // handler drops the promise and it would otherwise surface as an unhandled rejection.
  function choose(next: AppLocale): void {
    // If the user stays in a window with unsaved work, the language does not change, and the list shows that.
    changeLocale(next).catch(() => {})
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`${m.signInLanguage()} ${current}`}
        className={joinClassNames(
          'group flex min-h-6 items-center gap-1.5 rounded-md outline-ring hover:text-foreground focus-visible:outline-2 focus-visible:outline-offset-2',
          variant === 'full' && 'rounded-full border border-border px-3 py-1.5',
          className,
        )}
      >
        <LanguageIcon className="size-3.75" />
        {variant !== 'compact' && current}
        <InterfaceIconChevronDown className="size-3 transition-[rotate] duration-panel group-aria-expanded:rotate-180" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align={align} sideOffset={8}>
        {availableLocales.map((each) => {
          // The native name is always the main line of an entry. The other name is added below
          // only if showNativeNames is set and the two differ, so a language whose names are both
          // English takes one line.
          const { name, nativeName } = getLocaleLabel(each)
          return (
            <DropdownMenuItem
              key={each}
              onClick={() => choose(each)}
              aria-current={each === locale}
              className="justify-between gap-6 aria-current:bg-accent"
            >
              <span>
                {nativeName}
                {showNativeNames && nativeName !== name && (
                  <span className="block text-xs text-muted-foreground">{name}</span>
                )}
              </span>
              {each === locale && <ControlIconCheck />}
            </DropdownMenuItem>
          )
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
