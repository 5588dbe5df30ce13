import type { QueryClient } from '@tanstack/react-query'
import { type Sending, untilAnswered } from '#renderer/foundation/changes/send-once'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/calendar-sync'
import { createSerialQueue } from '#shared/async/serial-queue'
import { API_CODE } from '#shared/backend-api/codes'
import { eventTitle } from '../event-look'
import {
  type CalendarEvent,
  type CalendarEventDraft,
  type CalendarEventPatch,
  type ExternalProvider,
  PROVIDER_NAMES,
  type ScopeChoice,
} from '../model/calendar-event'
import type { ExternalSyncTracker, SyncTexts, WriteOutcome } from '../sync/external-sync-tracker'
import { resolveOverlayWritability } from '../sync/sync-overlay'
import { accountListQuery } from './account-queries'
import {
  buildExternalCreate,
  buildExternalDelete,
  buildExternalUpdate,
  type ExternalCommand,
} from './external-commands'
import { withMovedRule } from './update-command'

interface ExternalMutationsOptions {
  readonly client: QueryClient
  readonly token: string
  readonly tracker: ExternalSyncTracker
}

/** An earlier write to the event has failed and waits for its repair. */
export class BlockedWriteError extends Error {
  override readonly name = 'BlockedWriteError'
  constructor(
    readonly provider: ExternalProvider,
    cause: unknown,
  ) {
    super('An earlier write blocks this one', { cause })
  }
}

export type ExternalMutations = ReturnType<typeof createExternalMutations>

/** Writes to linked calendars. They show at once, and go out one by one. Each is an operation that its key names. */
export function createExternalMutations({ client, token, tracker }: ExternalMutationsOptions) {
  const accounts = () => client.getQueryData(accountListQuery(token).queryKey) ?? []
  const inTurn = createSerialQueue()

  function write(command: ExternalCommand, texts: SyncTexts, { onLost }: Sending): Promise<WriteOutcome> {
    const show = () => tracker.stage(command)
    show()
    function showLost(): void {
      show()
      onLost?.()
    }
    const send = () => untilAnswered(token, { onLost: showLost }, () => tracker.execute(command, texts))
    return inTurn(send).catch((error: unknown) => {
      const isBlocked = getBusinessCode(error) === API_CODE.externalWriteBlocked
      throw isBlocked ? new BlockedWriteError(command.provider, error) : error
    })
  }

  /** What an earlier session has sent was judged then. The accounts may not be known yet. */
  function assertWritable(event: CalendarEvent, { isRepeated }: Sending): void {
    const { writable } = resolveOverlayWritability(event, accounts(), tracker.snapshot.get())
    if (!writable && !isRepeated) throw new Error('Calendar event is read-only')
  }

  async function create(
    draft: CalendarEventDraft,
    provider: ExternalProvider,
    sending: Sending,
  ): Promise<WriteOutcome> {
    const operationId = sending.key
    const ids = { tempId: `temp-${operationId}`, operationId, nowIso: new Date().toISOString() }
    const names = { title: eventTitle(draft), provider: PROVIDER_NAMES[provider] }
    const command = buildExternalCreate(draft, provider, ids)
    // Judged by its calendar alone: a temporary id is never writable.
    assertWritable({ ...command.optimisticEvent, id: operationId }, sending)
    return write(command, { pending: m.calendarCreatePending(names), synced: m.calendarCreatedIn(names) }, sending)
  }

  async function update(
    cached: CalendarEvent,
    patch: CalendarEventPatch,
    provider: ExternalProvider,
    sending: Sending,
  ): Promise<WriteOutcome> {
    assertWritable(cached, sending)
    const names = { provider: PROVIDER_NAMES[provider] }
    const command = buildExternalUpdate(cached, withMovedRule(cached, patch), provider, sending.key)
    return write(command, { pending: m.calendarUpdatePending(names), synced: m.calendarUpdatedIn(names) }, sending)
  }

  async function remove(
    cached: CalendarEvent,
    scope: ScopeChoice,
    provider: ExternalProvider,
    sending: Sending,
  ): Promise<WriteOutcome> {
    assertWritable(cached, sending)
    const names = { provider: PROVIDER_NAMES[provider] }
    const command = buildExternalDelete(cached, scope, provider, sending.key)
    return write(command, { pending: m.calendarUpdatePending(names), synced: m.calendarDeletedIn(names) }, sending)
  }

  return { create, update, remove }
}
