import { useEffect, useRef } from 'react'
import { settingsTitle } from '#renderer/messages/settings'
import { type SettingsSectionId, settingsSectionLabel } from '#renderer/shell/settings-parts/section-ids'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useSingleTabStop } from '#renderer/ui/single-tab-stop'
import { SETTINGS_GROUPS, type SettingsSection } from './sections'

const NAVIGATION = [
  'flex shrink-0 scroll-px-16 gap-3 overflow-auto p-2 @xl:w-54 @xl:flex-col @xl:ps-3',
  '[--scrollbar:transparent] hover:[--scrollbar:var(--border)]',
].join(' ')

const ITEM = [
  'flex h-7 w-full items-center gap-2 rounded-md ps-1.75 pe-2 text-row font-medium text-muted-foreground',
  'outline-ring -outline-offset-2 hover:bg-foreground/4 focus-visible:outline-2',
  'aria-[current=page]:bg-accent aria-[current=page]:font-semibold aria-[current=page]:text-foreground',
].join(' ')

/** The browser leaves an item of the row where it is when only a part of it is in view. */
const reveal = (item: Element | null | undefined) => item?.scrollIntoView({ block: 'nearest', inline: 'center' })

interface SettingsNavigationProps {
  readonly sections: readonly SettingsSection[]
  readonly current: SettingsSectionId
  readonly onSelect: (id: SettingsSectionId) => void
  readonly className?: string
}

/** A column beside the section; in a narrow panel, a row above it. */
export function SettingsNavigation({ sections, current, onSelect, className }: SettingsNavigationProps) {
  const nav = useRef<HTMLElement>(null)
  useSingleTabStop(nav)
  const last = useRef(current)
  useEffect(() => {
    const item = nav.current?.querySelector<HTMLElement>('[aria-current]')
    reveal(item)
    // The button that led to another section is about to go with its own.
    if (current !== last.current && !nav.current?.contains(document.activeElement)) item?.focus({ preventScroll: true })
    last.current = current
  }, [current])

  return (
    <nav
      ref={nav}
      aria-label={settingsTitle()}
      className={joinClassNames(NAVIGATION, className)}
      // A click must not move the item away from the pointer.
      onFocus={({ target }) => target.matches(':focus-visible') && reveal(target)}
    >
      {SETTINGS_GROUPS.map((group) => (
        <ul key={group} className="flex gap-0.5 empty:hidden @xl:flex-col">
          {sections
            .filter((section) => section.group === group)
            .map(({ id, icon: Icon }) => (
              <li key={id}>
                <button
                  type="button"
                  aria-current={id === current ? 'page' : undefined}
                  className={ITEM}
                  onClick={() => onSelect(id)}
                >
                  <Icon aria-hidden="true" className="size-4.5 shrink-0" />
                  <span className="truncate">{settingsSectionLabel(id)}</span>
                </button>
              </li>
            ))}
        </ul>
      ))}
    </nav>
  )
}
