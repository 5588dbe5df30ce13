import { type FocusEvent, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useStore } from '#renderer/foundation/browser/use-store'
import { InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { StatusIconError, StatusIconInfo, StatusIconSuccess } from '#renderer/icons/status-icons'
import { CardCloseButton } from '../cards/floating-card'
import { type CalendarToast, calendarToasts, registerToastHost, TOAST_LIMIT } from './toast-store'

const VISIBLE_COUNT = 3
const SCALE_STEP = 0.055
const DEPTH_STEP_PX = 7
const SCALE_COMPENSATION_PX = 18
const EXPANDED_STEP_PX = 44

const ICONS = {
  success: <StatusIconSuccess className="text-muted-foreground" />,
  syncing: <InterfaceIconRefresh className="animate-spin text-muted-foreground motion-reduce:animate-none" />,
  info: <StatusIconInfo className="text-warning" />,
  error: <StatusIconError className="text-destructive" />,
}

/** The live region is always there, so that screen readers announce the first notice, too. */
export function CalendarToastHost() {
  const toasts = useStore(calendarToasts.toasts)
  useEffect(registerToastHost, [])
  return createPortal(
    <div aria-live="polite">{toasts.length > 0 && <ToastStack toasts={toasts} />}</div>,
    document.body,
  )
}

function ToastStack({ toasts }: { toasts: readonly CalendarToast[] }) {
  const [isHeld, setHeld] = useState(false)
  /** Where the focus was before it came here. */
  const origin = useRef<HTMLElement>(null)
  const isExpanded = isHeld && toasts.length > 1

  useEffect(() => {
    calendarToasts.setPaused(isHeld)
    return () => calendarToasts.setPaused(false)
  }, [isHeld])

  const isInside = ({ currentTarget, relatedTarget }: FocusEvent) => currentTarget.contains(relatedTarget)

  function close({ uid }: CalendarToast): void {
    origin.current?.focus()
    setHeld(false)
    calendarToasts.dismiss(uid)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only holds the notices while somebody reads them
    <div
      data-testid="calendar-toast"
      data-calendar-v2-portal=""
      data-count={toasts.length}
      data-expanded={isExpanded || undefined}
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onFocus={(event) => {
        if (isInside(event)) return
        origin.current = event.relatedTarget instanceof HTMLElement ? event.relatedTarget : null
        setHeld(true)
      }}
      onBlur={(event) => isInside(event) || setHeld(false)}
      style={{ paddingTop: isExpanded ? (toasts.length - 1) * EXPANDED_STEP_PX : 0 }}
      className="fixed bottom-6 left-1/2 z-(--cal-z-toast) grid w-max max-w-[calc(100vw-2rem)] -translate-x-1/2 items-end"
    >
      {toasts.map((toast, index) => (
        <ToastItem key={toast.uid} toast={toast} index={index} isExpanded={isExpanded} onClose={() => close(toast)} />
      ))}
    </div>
  )
}

interface ToastItemProps {
  toast: CalendarToast
  index: number
  isExpanded: boolean
  onClose: () => void
}

function ToastItem({ toast, index, isExpanded, onClose }: ToastItemProps) {
  const depth = Math.min(index, VISIBLE_COUNT - 1)
  const isLimited = !isExpanded && index >= VISIBLE_COUNT
  const scale = isExpanded ? 1 : 1 - SCALE_STEP * depth
  const liftPx = isExpanded ? index * EXPANDED_STEP_PX : depth * DEPTH_STEP_PX + (1 - scale) * SCALE_COMPENSATION_PX
  return (
    <div
      data-testid="calendar-toast-item"
      data-toast-tone={toast.tone}
      data-front={index === 0 || undefined}
      data-behind={index > 0 || undefined}
      data-expanded={isExpanded || undefined}
      data-depth={index > 0 && !isExpanded && !isLimited ? depth : undefined}
      data-limited={isLimited || undefined}
      style={{ zIndex: TOAST_LIMIT - index, scale, translate: `0 ${-liftPx}px` }}
      className="col-start-1 row-start-1 flex min-h-9 items-center gap-2 rounded-xl bg-popover px-3 py-2 text-row text-popover-foreground shadow-popover transition-[translate,scale,opacity] duration-panel data-limited:opacity-0 motion-reduce:transition-opacity starting:opacity-0"
    >
      <span aria-hidden="true" className="shrink-0 [&_svg]:size-4">
        {ICONS[toast.tone]}
      </span>
      <span className="flex-1">{toast.message}</span>
      {toast.tone === 'error' && <CardCloseButton onClick={onClose} />}
    </div>
  )
}
