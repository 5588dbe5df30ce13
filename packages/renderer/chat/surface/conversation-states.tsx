import { useNavigate } from '@tanstack/react-router'
import { describeAgentError } from '#renderer/data/agent/agent-client-error'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import * as m from '#renderer/messages/chat'
import { sidebarNewChat } from '#renderer/messages/sidebar'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { Skeleton } from '#renderer/ui/skeleton'

function Lines({ widths }: { widths: readonly number[] }) {
  return (
    <div className="flex flex-col gap-2.5">
      {widths.map((width) => (
        <Skeleton key={width} variant="shimmer" className="h-3.5" style={{ width: `${width}%` }} />
      ))}
    </div>
  )
}

export function ConversationSkeleton() {
  return (
    <div
      aria-hidden="true"
      className="mx-auto flex min-h-0 w-full max-w-180 flex-1 flex-col gap-6 overflow-hidden px-6 pt-6 transition-opacity delay-150 starting:opacity-0"
    >
      <Lines widths={[62, 88, 44]} />
      <Skeleton variant="shimmer" className="h-9 w-[42%] self-end rounded-2xl" />
      <Lines widths={[80, 95, 71, 36]} />
    </div>
  )
}

export function ConversationErrorCard({ error, onRetry }: { error: unknown; onRetry(): void }) {
  const navigate = useNavigate()
  const isGone = isNotFoundError(error)
  return (
    <div role="alert" className="flex min-h-0 flex-1 flex-col items-center justify-center pb-12">
      <img src="/assets/images/spaceship.png" alt="" className="w-32" />
      <PageEmptyState
        className="min-h-0"
        title={m.chatLoadFailed()}
        message={isGone ? m.chatGone() : describeAgentError(error)}
        action={
          isGone ? (
            <Button onClick={() => void navigate({ to: '/ai' })}>{sidebarNewChat()}</Button>
          ) : (
            <RetryButton onClick={onRetry} />
          )
        }
      />
    </div>
  )
}
