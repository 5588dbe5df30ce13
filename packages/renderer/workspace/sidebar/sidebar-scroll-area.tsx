import { ScrollArea } from '@base-ui/react/scroll-area'
import type { ReactNode } from 'react'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { ScrollBar } from '#renderer/ui/scroll-area'

interface SidebarScrollAreaProps {
  section: string
  /** Its rows can be opened in their own window by a double click. */
  contentWindowList?: boolean
  className?: string
  children: ReactNode
}

export function SidebarScrollArea({ section, contentWindowList, className, children }: SidebarScrollAreaProps) {
  return (
    <ScrollArea.Root className={joinClassNames('group/scroll relative min-h-0 flex-1 overflow-clip', className)}>
      <ScrollArea.Viewport
        data-sidebar-scroll-area={section}
        data-content-window-list={contentWindowList ? '' : undefined}
        // The rows take the focus, and scroll into view when they do.
        tabIndex={-1}
        className="size-full overflow-x-hidden! overscroll-contain pr-[var(--workspace-navigation-body-pr,0px)] outline-none"
      >
        {children}
      </ScrollArea.Viewport>
      <ScrollBar />
    </ScrollArea.Root>
  )
}
