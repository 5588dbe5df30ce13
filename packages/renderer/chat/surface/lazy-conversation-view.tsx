import { Suspense } from 'react'
import { lazyComponent } from '#renderer/foundation/routing/lazy-component'
import type { AskUserInputPanelProps } from '../composer/ask-user-input-panel'
import type { ConversationViewProps } from '../messages/conversation-view'
import { ConversationSkeleton } from './conversation-states'

// Unlike `lazy`, this renders without suspending once it has been preloaded.
const ConversationView = lazyComponent(() => import('../messages/conversation-view'), 'ConversationView')
const AskUserInputPanel = lazyComponent(() => import('../composer/ask-user-input-panel'), 'AskUserInputPanel')

export function preloadConversationView(): void {
  void ConversationView.preload?.()
  void AskUserInputPanel.preload?.()
}

/** The start screen is the application's first page, and needs none of the code that draws replies. */
export function LazyConversationView(props: ConversationViewProps) {
  return (
    <Suspense fallback={<ConversationSkeleton />}>
      <ConversationView {...props} />
    </Suspense>
  )
}

export function LazyAskUserInputPanel(props: AskUserInputPanelProps) {
  return (
    <Suspense>
      <AskUserInputPanel {...props} />
    </Suspense>
  )
}
