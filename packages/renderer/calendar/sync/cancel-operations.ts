import type { OperationAction } from '#shared/backend-api/external-calendars'
import type { ExternalProvider } from '../model/calendar-event'
import type { ExternalCalendarApi } from './external-calendar-api'

export interface CancelRequest {
  readonly operationId: string
  readonly action: OperationAction
}

/** Gives failed writes up. Asked twice for the same ones, it waits for the first answer. */
export function createOperationCanceller(
  api: Pick<ExternalCalendarApi, 'queryOperation'>,
  onCancelled: (operationIds: readonly string[]) => void,
) {
  const running = new Map<string, Promise<void>>()

  async function cancelAll(provider: ExternalProvider, requests: readonly CancelRequest[]): Promise<void> {
    // In their order: a write is free once the one that blocks it is gone.
    for (const { operationId, action } of requests) {
      await api.queryOperation({ provider, operationId, operationAction: action })
    }
    onCancelled(requests.map(({ operationId }) => operationId))
  }

  return function cancelOperations(provider: ExternalProvider, requests: readonly CancelRequest[]): Promise<void> {
    const merged = mergeRequests(requests)
    const key = JSON.stringify([provider, merged])
    const cancelling = running.get(key) ?? cancelAll(provider, merged).finally(() => running.delete(key))
    running.set(key, cancelling)
    return cancelling
  }
}

/** An operation is named once, with the action that also takes back what has reached the provider. */
function mergeRequests(requests: readonly CancelRequest[]): CancelRequest[] {
  const actions = new Map<string, OperationAction>()
  for (const { operationId, action } of requests) {
    const id = operationId.trim()
    if (id !== '' && actions.get(id) !== 'cancel_after_reconcile') actions.set(id, action)
  }
  return [...actions].map(([operationId, action]) => ({ operationId, action }))
}
