import { ScrollArea } from '@base-ui/react/scroll-area'
import type { UseInfiniteQueryResult } from '@tanstack/react-query'
import { type ReactNode, useEffect, useId, useState } from 'react'
import { InterfaceIconOffline, InterfaceIconRefresh } from '#renderer/icons/interface-icons'
import { boardsLoadMoreFailed, boardsRefreshFailed } from '#renderer/messages/boards'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { ScrollBar } from '#renderer/ui/scroll-area'
import { keepSingleTabStop } from '#renderer/ui/single-tab-stop'
import { Spinner } from '#renderer/ui/spinner'

const PILL = 'flex items-center rounded-full bg-popover text-xs text-muted-foreground shadow-popover'

interface ListScrollerProps {
  query: UseInfiniteQueryResult
  children: (scrollElement: HTMLElement) => ReactNode
}

/** The scroll container of a paged list, with the state of its loading floating over it. */
export function ListScroller({ query, children }: ListScrollerProps) {
  const [scrollElement, setScrollElement] = useState<HTMLElement | null>(null)
  useEffect(() => (scrollElement === null ? undefined : keepSingleTabStop(scrollElement)), [scrollElement])
  return (
    <ScrollArea.Root className="relative flex min-h-0 flex-1 flex-col">
      <ScrollArea.Viewport
        ref={setScrollElement}
        data-content-window-list=""
        // Each list remembers its own position. The router would set it to that of the list before.
        data-scroll-restoration-id={useId()}
        tabIndex={-1}
        className="min-h-0 flex-1 scroll-pt-10 overflow-x-hidden! outline-none [overflow-anchor:none]"
      >
        <ScrollArea.Content className="min-w-0!">{scrollElement && children(scrollElement)}</ScrollArea.Content>
      </ScrollArea.Viewport>
      <ScrollBar className="z-20" />
      <div className="pointer-events-none absolute inset-x-3 bottom-3 z-20 flex justify-center">
        <LoadingState query={query} />
      </div>
    </ScrollArea.Root>
  )
}

function LoadingState({ query }: Pick<ListScrollerProps, 'query'>) {
  const { isRefetchError, isFetchNextPageError, isFetchingNextPage, isFetching, refetch, fetchNextPage } = query
  const retry = isRefetchError ? refetch : fetchNextPage
  if (isRefetchError || isFetchNextPageError) {
    return (
      <div role="status" className={`${PILL} pointer-events-auto gap-2 py-1.5 ps-3 pe-2`}>
        <InterfaceIconOffline className="size-3.5 shrink-0" />
        {isRefetchError ? boardsRefreshFailed() : boardsLoadMoreFailed()}
        <Button variant="outline" size="sm" onClick={() => retry()}>
          {isFetching ? <Spinner aria-hidden="true" className="size-3" /> : <InterfaceIconRefresh />}
          {uiRetry()}
        </Button>
      </div>
    )
  }
  if (!isFetchingNextPage) return null
  return (
    // A page that comes quickly shows no spinner.
    <div className={`${PILL} px-3 py-1.5 transition-opacity delay-300 starting:opacity-0`}>
      <Spinner className="size-3.5" />
    </div>
  )
}
