import { type KeyboardEvent, type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import { ControlIconClose } from '#renderer/icons/control-icons'
import { uiClose } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { listNeighbours } from '#renderer/ui/focus-return'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { GRID_PANEL_ID, type OutsidePress, useCardEscape, useOutsidePress } from './card-dismissal'
import { useFloatingCardPosition } from './card-position'

const TABBABLE = ':is(button, input, textarea, a[href], [tabindex="0"]):not(:disabled, [tabindex="-1"])'

interface FloatingCardProps {
  label: string
  className: string
  getAnchor: () => DOMRect | null
  onEscape: () => void
  onOutsidePress: (press: OutsidePress) => void
  children: ReactNode
}

/** A card beside something on the grid. It takes the focus, on its `data-autofocus` element, and gives it back. */
export function FloatingCard({ label, className, getAnchor, onEscape, onOutsidePress, children }: FloatingCardProps) {
  const ref = useRef<HTMLDivElement>(null)
  useFloatingCardPosition(ref, getAnchor)
  useCardFocus(ref)
  useCardEscape(onEscape)
  useOutsidePress(ref, onOutsidePress)
  return (
    <div
      ref={ref}
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      data-calendar-v2-overlay=""
      onKeyDown={trapTab}
      className={joinClassNames(
        'app-no-drag absolute top-6 left-6 z-(--cal-z-card) flex max-h-(--calendar-card-height) max-w-(--calendar-card-width) flex-col',
        'overflow-y-auto rounded-xl bg-popover text-row text-popover-foreground shadow-popover outline-none',
        'transition-opacity duration-popup starting:opacity-0',
        className,
      )}
    >
      {children}
    </div>
  )
}

function useCardFocus(ref: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const opener = document.activeElement instanceof HTMLElement ? document.activeElement : document.body
    const { eventId } = opener.dataset
    const place = listEvents().indexOf(opener)
    const neighbours = listNeighbours(opener)
    const target = ref.current?.querySelector<HTMLElement>('[data-autofocus]') ?? ref.current
    target?.focus({ preventScroll: true })
    return () => {
      if (opener.isConnected) opener.focus({ preventScroll: true })
      // A moved event has a new button soon.
      else if (eventId) setTimeout(() => focusEvent(eventId, place))
      else neighbours.find(({ isConnected }) => isConnected)?.focus({ preventScroll: true })
    }
  }, [ref])
}

function listEvents(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`#${GRID_PANEL_ID} [data-event-id]`)]
}

/** When the event was deleted, the one in its place gets the focus. */
function focusEvent(eventId: string, place: number): void {
  if (document.activeElement !== document.body) return
  const events = listEvents()
  const target = events.find((event) => event.dataset.eventId === eventId) ?? events[place] ?? events.at(-1)
  target?.focus({ preventScroll: true })
}

function trapTab(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Tab') return
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(TABBABLE)]
  const [edge, opposite] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
  if (event.target !== edge && event.target !== event.currentTarget) return
  event.preventDefault()
  opposite?.focus()
}

export function CardIconButton({
  label,
  name = label,
  onClick,
  children,
}: {
  label: string
  /** Where the same button is there several times, this tells them apart for screen readers. */
  name?: string
  onClick: () => void
  children: ReactNode
}) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={name}
      data-tip={label}
      onClick={onClick}
      className="[&_svg]:size-4!"
    >
      {children}
    </Button>
  )
}

export function CardCloseButton({ onClick }: { onClick: () => void }) {
  return (
    <CardIconButton label={uiClose()} onClick={onClick}>
      <ControlIconClose />
    </CardIconButton>
  )
}

export function CardSection({ children }: { children: ReactNode }) {
  return <div className="flex shrink-0 flex-col border-t border-border px-4 py-2">{children}</div>
}

/** An icon and what it stands for. The icon stays at the first line. */
export function CardRow({ icon, children }: { icon?: ReactNode; children: ReactNode }) {
  return (
    <div className="flex gap-3">
      <span
        aria-hidden="true"
        className="grid h-8 w-4 shrink-0 place-items-center text-subtle-foreground [&_svg]:size-4"
      >
        {icon}
      </span>
      <div className="flex min-h-8 min-w-0 flex-1 flex-wrap items-center gap-x-1 py-0.5">{children}</div>
    </div>
  )
}
