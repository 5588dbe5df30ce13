import { Dialog as BaseDialog } from '@base-ui/react/dialog'
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react'
import { ControlIconLoader, ControlIconSearch } from '#renderer/icons/control-icons'
import { AutocompleteInput } from '#renderer/ui/autocomplete'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { PrimitiveProps } from '#renderer/ui/primitive-props'
import { Skeleton } from '#renderer/ui/skeleton'

const ENTERS = 'duration-panel ease-[cubic-bezier(0.23,1,0.32,1)] data-ending-style:duration-popup'
const FADES = 'data-starting-style:opacity-0 data-ending-style:opacity-0'

const POPUP = [
  'relative flex max-h-full min-h-0 w-full max-w-xl origin-top flex-col overflow-hidden rounded-xl',
  'bg-popover text-popover-foreground shadow-dialog outline-none transition-[opacity,scale,translate]',
  // Each dialog that opens over it pushes it back a step.
  '-translate-y-[calc(1.25rem*var(--nested-dialogs))] scale-[calc(1-0.1*var(--nested-dialogs))] opacity-[calc(1-0.1*var(--nested-dialogs))]',
  'motion-safe:data-starting-style:scale-98 motion-safe:data-ending-style:scale-98',
  'motion-safe:data-nested:data-starting-style:translate-y-8 motion-safe:data-nested:data-ending-style:translate-y-8',
].join(' ')

export function CommandDialogPopup(props: PrimitiveProps<typeof BaseDialog.Popup>) {
  return (
    <BaseDialog.Portal>
      <BaseDialog.Backdrop
        data-slot="command-dialog-backdrop"
        className={`app-no-drag fixed inset-0 z-overlay bg-black/32 backdrop-blur-[1px] transition-opacity ${ENTERS} ${FADES}`}
      />
      <BaseDialog.Viewport
        data-slot="command-dialog-viewport"
        className="fixed inset-0 z-overlay flex flex-col items-center px-4 py-[max(1rem,4vh)] sm:py-[10vh]"
      >
        <BaseDialog.Popup data-slot="command-dialog-popup" className={`${POPUP} ${ENTERS} ${FADES}`} {...props} />
      </BaseDialog.Viewport>
    </BaseDialog.Portal>
  )
}

export function CommandInput({ loading, ...props }: ComponentProps<typeof AutocompleteInput> & { loading?: boolean }) {
  return (
    <div className="shrink-0 px-2 py-0.5">
      <AutocompleteInput
        type="search"
        autoFocus
        data-1p-ignore=""
        data-lpignore="true"
        startAddon={loading ? <ControlIconLoader className="motion-safe:animate-spin" /> : <ControlIconSearch />}
        className="h-11 border-0! bg-transparent! text-sm shadow-none! ring-0! outline-none! md:text-sm [&::-webkit-search-cancel-button]:hidden"
        {...props}
      />
    </div>
  )
}

const MEASURED = ['autocomplete-list', 'autocomplete-empty', 'command-search-skeleton']
  .map((slot) => `[data-slot="${slot}"]`)
  .join(',')

/** Follows the height of the list and its placeholders, with a transition from the second measurement on. */
export function CommandPanel({ children }: { children: ReactNode }) {
  const ref = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    if (ref.current === null) return
    const panel = ref.current
    let parts: HTMLElement[] = []
    const sizes = new ResizeObserver(() => {
      const border = panel.offsetHeight - panel.clientHeight
      const height = parts.reduce((sum, part) => sum + part.offsetHeight, border)
      panel.style.height = `min(${height}px, 64svh, 36rem)`
    })
    // Observing an element reports its size once, before the next paint.
    function collect(): void {
      sizes.disconnect()
      parts = [...panel.querySelectorAll<HTMLElement>(MEASURED)]
      for (const part of parts) sizes.observe(part)
    }
    const subtree = new MutationObserver(collect)
    subtree.observe(panel, { childList: true, subtree: true })
    collect()
    const frame = requestAnimationFrame(() => panel.setAttribute('data-height-animated', ''))
    return () => {
      cancelAnimationFrame(frame)
      subtree.disconnect()
      sizes.disconnect()
    }
  }, [])

  return (
    <div
      ref={ref}
      data-slot="command-panel"
      className="flex max-h-[min(64svh,36rem)] min-h-0 flex-col overflow-hidden border-t border-border ease-[cubic-bezier(0.23,1,0.32,1)] motion-safe:data-height-animated:transition-[height] motion-safe:data-height-animated:duration-exit"
    >
      {children}
    </div>
  )
}

export function CommandSkeletonRow({ titleWidth, subtitleWidth }: { titleWidth: string; subtitleWidth: string }) {
  return (
    <div className="flex items-center gap-2.5 px-3 py-2">
      <Skeleton className="size-4 shrink-0" />
      <div className="flex flex-1 flex-col gap-1.5">
        <Skeleton className={joinClassNames('h-3.5', titleWidth)} />
        <Skeleton className={joinClassNames('h-3', subtitleWidth)} />
      </div>
    </div>
  )
}

export function CommandFooter({ children }: { children: ReactNode }) {
  return (
    <div
      data-slot="command-footer"
      className="flex shrink-0 items-center justify-between gap-3 border-t border-border px-4 py-2 text-xs text-muted-foreground"
    >
      {children}
    </div>
  )
}
