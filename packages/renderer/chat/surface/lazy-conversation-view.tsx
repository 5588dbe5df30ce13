import { Suspense } from 'react'
import { lazyComponent } from '#renderer/foundation/routing/lazy-component'
import type { ConversationViewProps } from '../messages/conversation-view'
import { ConversationSkeleton } from './conversation-states'

// Unlike `lazy`, this renders without suspending once it has been preloaded.
const ConversationView = lazyComponent(() => import('../messages/conversation-view'), 'ConversationView')

export function preloadConversationView(): void {
  void ConversationView.preload?.()
}

/** The start screen is the application's first page, and needs none of the code that draws replies. */
export function LazyConversationView(props: ConversationViewProps) {
  return (
    <Suspense fallback={<ConversationSkeleton />}>
      <ConversationView {...props} />
    </Suspense>
  )
}
