import type { ReactNode, Ref } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconCaretDown } from '#renderer/icons/interface-icons'
import { uiRetry } from '#renderer/messages/ui'
import { sidebarPreference, updateSidebarPreference } from '#renderer/shell/columns/column-preferences'
import { FOCUS_RING, SECTION_TITLE } from '#renderer/shell/sidebar-rows/sidebar-look'
import { Button } from '#renderer/ui/button'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'

/** Whether the section with this id is open. Sections start open, and stay as they were left across restarts. */
function useSectionOpenState(id: string): readonly [boolean, (open: boolean) => void] {
  const { closedSections } = useStore(sidebarPreference)
  const others = closedSections.filter((closed) => closed !== id)
  return [
    !closedSections.includes(id),
    (open) => updateSidebarPreference({ closedSections: open ? others : [...others, id] }),
  ]
}

interface SidebarSectionProps {
  id: string
  title: string
  action?: ReactNode
  collapsible?: boolean
  children: ReactNode
}

export function SidebarSection({ id, title, action, collapsible = true, children }: SidebarSectionProps) {
  const [isOpen, setOpen] = useSectionOpenState(id)
  const heading = <span className={SECTION_TITLE}>{title}</span>
  return (
    <Collapsible
      open={!collapsible || isOpen}
      onOpenChange={setOpen}
      render={<section aria-label={title} />}
      className="mt-3"
    >
      <div className="group/section flex h-6 items-center pr-1">
        <h3 className={joinClassNames('flex min-w-0 flex-1', !collapsible && 'pl-[7px]')}>
          {collapsible ? (
            <CollapsibleTrigger className="flex h-6 min-w-0 flex-1 items-center gap-1 pl-[7px] focus-visible:-outline-offset-2">
              {heading}
              <InterfaceIconCaretDown
                className={joinClassNames(
                  '-ms-1 size-4.5 shrink-0 text-muted-foreground transition-[rotate] duration-control ease-out motion-reduce:transition-none',
                  !isOpen && '-rotate-90',
                )}
              />
            </CollapsibleTrigger>
          ) : (
            heading
          )}
        </h3>
        {action}
      </div>
      <CollapsibleContent className="transition-[height,opacity] data-ending-style:opacity-0 data-starting-style:opacity-0">
        <div className="flex flex-col gap-0.5 pt-0.5">{children}</div>
      </CollapsibleContent>
    </Collapsible>
  )
}

interface SectionActionButtonProps {
  icon: ReactNode
  label: string
  disabled?: boolean
  onClick(): void
}

/** A button in a section's header, shown while the header is hovered or the button has the focus. */
export function SectionActionButton({ icon, label, disabled = false, onClick }: SectionActionButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      className={joinClassNames(
        'grid size-6 shrink-0 place-items-center rounded-sm text-muted-foreground opacity-0',
        'group-hover/section:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100 disabled:text-subtle-foreground',
        'enabled:cursor-pointer enabled:hover:bg-foreground/8 enabled:hover:text-foreground',
        FOCUS_RING,
      )}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation()
        onClick()
      }}
    >
      {icon}
    </button>
  )
}

interface SidebarDropTargetProps {
  label: string
  /** A dragged item is over the zone. The caller registers the element with its drag context. */
  isOver: boolean
  ref?: Ref<HTMLDivElement>
  className?: string
}

export function SidebarDropTarget({ label, isOver, ref, className }: SidebarDropTargetProps) {
  return (
    <div
      ref={ref}
      className={joinClassNames(
        'grid w-full place-items-center rounded-md border border-dashed font-display text-[11px]',
        isOver ? 'border-input bg-accent text-muted-foreground' : 'border-transparent text-subtle-foreground',
        className,
      )}
    >
      {label}
    </div>
  )
}

const SKELETON_WIDTHS = ['w-28', 'w-20', 'w-32']

export function SidebarRowsSkeleton() {
  return SKELETON_WIDTHS.map((width) => (
    <div key={width} className="flex h-8 items-center gap-2 pl-[7px]">
      <Skeleton className="size-4.5" />
      <Skeleton className={`h-3 ${width}`} />
    </div>
  ))
}

export function SidebarSectionSkeleton() {
  return (
    <div aria-hidden="true" className="mt-3">
      <Skeleton className="my-1.5 ml-[7px] h-3 w-14" />
      <SidebarRowsSkeleton />
    </div>
  )
}

/** Stands where the sections of a list would be that did not load. */
export function SidebarLoadFailure({ text, onRetry }: { text: string; onRetry(): void }) {
  return (
    <div role="alert" className="mt-4 flex flex-col items-start gap-2 pl-[7px] text-xs text-subtle-foreground">
      {text}
      <Button variant="outline" size="sm" onClick={() => onRetry()}>
        {uiRetry()}
      </Button>
    </div>
  )
}
