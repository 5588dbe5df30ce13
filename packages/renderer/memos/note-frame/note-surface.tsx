import type { ComponentProps, ReactNode, Ref } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { ScrollArea } from '#renderer/ui/scroll-area'

export function NoteSurface({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="note-surface"
      className={joinClassNames('relative flex min-h-0 flex-1 flex-col overflow-hidden', className)}
      {...props}
    />
  )
}

interface NoteSurfaceBodyProps {
  /** A CSS length that stays free below the content. */
  bottomInset?: string
  viewportRef?: Ref<HTMLDivElement>
  scrollId?: string
  children: ReactNode
}

/** The scrolling text column. The browser's scroll anchoring is off because the memo list has its own. */
export function NoteSurfaceBody({ bottomInset = '24px', children, ...props }: NoteSurfaceBodyProps) {
  return (
    <ScrollArea className="min-h-0 flex-1" viewportClassName="[overflow-anchor:none]" {...props}>
      <div data-slot="note-surface-body" className="mx-auto max-w-180 px-6 pt-3" style={{ paddingBottom: bottomInset }}>
        {children}
      </div>
    </ScrollArea>
  )
}
