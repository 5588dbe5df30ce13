import { StatusIconWarning } from '#renderer/icons/status-icons'
import * as m from '#renderer/messages/calendar-sync'
import { Button, type ButtonVariant } from '#renderer/ui/button'
import { CardRow, CardSection } from '../cards/floating-card'
import type { SyncFailure } from '../sync/sync-failure'

interface EventSyncFailureRowProps {
  readonly syncFailure: SyncFailure
  readonly notice: string
  readonly isPending: boolean
  readonly onCancel?: (() => void) | undefined
  readonly onRefresh?: (() => void) | undefined
  readonly onReconcileCancel?: (() => void) | undefined
}

/** A write that did not get through, and the ways to repair that. */
export function EventSyncFailureRow(props: EventSyncFailureRowProps) {
  const { syncFailure, notice, isPending, onCancel, onRefresh, onReconcileCancel } = props
  const canCancel = syncFailure.action.kind === 'cancel' && onCancel !== undefined
  const canReconcile = syncFailure.hasPartialWrite && onReconcileCancel !== undefined
  const repair = (testId: string, label: string, onClick: () => void, variant: ButtonVariant = 'outline') => (
    <Button variant={variant} data-testid={testId} disabled={isPending} onClick={onClick}>
      {label}
    </Button>
  )
  return (
    <CardSection>
      <CardRow icon={<StatusIconWarning className="text-destructive" />}>
        <div role="alert" data-testid="event-detail-sync-failure" className="flex flex-col items-start gap-2 py-1">
          <p>{notice}</p>
          <div className="flex flex-wrap gap-1.5">
            {canCancel && repair('event-detail-sync-cancel-btn', m.calendarDiscardChange(), onCancel)}
            {!canCancel &&
              canReconcile &&
              repair('event-detail-sync-reconcile-cancel-btn', m.calendarUndoPartialChange(), onReconcileCancel)}
            {!canCancel &&
              onRefresh &&
              repair('event-detail-sync-refresh-btn', m.calendarCheckAgain(), onRefresh, 'ghost')}
          </div>
        </div>
      </CardRow>
    </CardSection>
  )
}
