import type { KeyboardEvent } from 'react'
import { InterfaceIconChatBubble, InterfaceIconNote } from '#renderer/icons/interface-icons'
import { sidebarAsk, sidebarLibrary } from '#renderer/messages/sidebar'
import type { SidebarMode } from '#renderer/shell/columns/column-preferences'
import { joinClassNames } from '#renderer/ui/join-class-names'

export const SIDEBAR_MODES = {
  library: { label: sidebarLibrary, Icon: InterfaceIconNote },
  ask: { label: sidebarAsk, Icon: InterfaceIconChatBubble },
} as const

const ORDER: readonly SidebarMode[] = ['library', 'ask']

export function SidebarModeTabs({ mode, onSelect }: { mode: SidebarMode; onSelect(mode: SidebarMode): void }) {
  function selectOther(event: KeyboardEvent<HTMLElement>): void {
    if (event.altKey || (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight')) return
    event.currentTarget.querySelector<HTMLElement>('[aria-selected="false"]')?.focus()
    onSelect(mode === 'library' ? 'ask' : 'library')
  }

  return (
    <div
      role="tablist"
      aria-label={`${sidebarLibrary()} · ${sidebarAsk()}`}
      className="@container relative mb-3 grid h-8 grid-cols-2 rounded-[9px] bg-foreground/6 p-0.5"
      onKeyDown={selectOther}
    >
      <span
        data-sidebar-mode-thumb=""
        className={joinClassNames(
          'absolute inset-y-0.5 left-0.5 w-[calc(50%-2px)] rounded-md bg-surface-raised shadow-card',
          'transition-[translate] duration-column ease-panel motion-reduce:transition-none',
          mode === 'ask' && 'translate-x-full',
        )}
      />
      {ORDER.map((id) => {
        const { label, Icon } = SIDEBAR_MODES[id]
        return (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === mode}
            tabIndex={id === mode ? 0 : -1}
            className="relative flex min-w-0 items-center justify-center gap-1.5 rounded-md px-1 text-row font-medium text-muted-foreground outline-ring focus-visible:outline-2 aria-selected:text-foreground"
            onClick={() => onSelect(id)}
          >
            {/* In a narrow sidebar the word needs the room. */}
            <Icon className="hidden size-4 shrink-0 @min-[200px]:block" />
            <span className="truncate">{label()}</span>
          </button>
        )
      })}
    </div>
  )
}
