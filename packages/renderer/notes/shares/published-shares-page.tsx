import { useInfiniteQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useServiceHas } from '#renderer/foundation/system-config'
import { InterfaceIconGlobe } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/shares'
import { sidebarPublished } from '#renderer/messages/sidebar'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { BoardHeader } from '../boards/board-header'
import { BoardSkeleton, ListError } from '../boards/board-states'
import { ListScroller } from '../boards/grid/list-scroller'
import { MasonryGrid } from '../boards/grid/masonry-grid'
import { useQueryPagination } from '../boards/grid/use-pagination'
import { estimateShareHeight, PublishedShareItem } from './published-share-item'
import { shareListInfiniteQuery } from './share-repository'

export function PublishedSharesPage() {
  return (
    <div data-workspace-canvas="" data-on-window="" className="flex min-h-0 flex-1 flex-col">
      <BoardHeader title={sidebarPublished()} isOverCards />
      <PublishedSharesList token={useAccessToken()} />
    </div>
  )
}

function PublishedSharesList({ token }: { token: string }) {
  const canPublish = useServiceHas('publishing')
  const options = useMemo(() => shareListInfiniteQuery(token), [token])
  const query = useInfiniteQuery({ ...options, enabled: token !== '' })
  const pagination = useQueryPagination(options.queryKey, query)
  const pages = query.data?.pages
  // A share can be on two pages when another was added in between.
  const shares = useMemo(
    () => [...new Map(pages?.flatMap(({ records }) => records.map((share) => [share.shareId, share]))).values()],
    [pages],
  )
  const scopeKey = `published-shares:${accessTokenDigest(token)}`

  if (query.isPending) return <BoardSkeleton shape="cards" />
  if (query.isLoadingError) {
    const texts = { title: m.sharesLoadFailedTitle(), message: m.sharesLoadFailedMessage() }
    return <ListError {...texts} error={query.error} onRetry={query.refetch} />
  }
  if (shares.length === 0) {
    const texts = { title: m.sharesEmptyTitle(), message: canPublish ? m.sharesEmptyMessage() : m.sharesNotOffered() }
    return <PageEmptyState {...texts} className="flex-1 pb-18" icon={<InterfaceIconGlobe />} />
  }
  return (
    <ListScroller key={scopeKey} query={query}>
      {(scrollElement) => (
        <MasonryGrid
          items={shares}
          {...{ scrollElement, scopeKey, pagination }}
          getItemKey={({ shareId }) => shareId}
          estimateSize={estimateShareHeight}
          renderItem={(share) => <PublishedShareItem item={share} />}
        />
      )}
    </ListScroller>
  )
}
