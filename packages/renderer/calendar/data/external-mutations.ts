import type { QueryClient } from '@tanstack/react-query'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/calendar-sync'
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
import { resolveEventWritability } from '../model/writability'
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

/** Writes to linked calendars. They show at once, and go out one by one. */
export function createExternalMutations({ client, token, tracker }: ExternalMutationsOptions) {
  const accounts = () => client.getQueryData(accountListQuery(token).queryKey) ?? []
  let lastRequest: Promise<unknown> = Promise.resolve()
  /** The operations of new events whose answers were lost, by what the events hold. */
  const unanswered = new Map<string, string>()

  /** `build` throws when the event cannot be written. */
  function write(build: () => ExternalCommand, texts: SyncTexts): Promise<WriteOutcome> {
    try {
      const command = build()
      tracker.stage(command)
      const saved = lastRequest
        .then(() => tracker.execute(command, texts))
        .catch((error: unknown) => {
          const isBlocked = getBusinessCode(error) === API_CODE.externalWriteBlocked
          throw isBlocked ? new BlockedWriteError(command.provider, error) : error
        })
      lastRequest = Promise.allSettled([saved])
      return saved
    } catch (error) {
      return Promise.reject(error)
    }
  }

  function assertWritable(event: CalendarEvent): void {
    const { writable } = resolveOverlayWritability(event, accounts(), tracker.snapshot.get())
    if (!writable) throw new Error('Calendar event is read-only')
  }

  function create(draft: CalendarEventDraft, provider: ExternalProvider): Promise<WriteOutcome> {
    const content = JSON.stringify(draft)
    // Sent again under the same id, an event whose answer was lost is not stored twice.
    const operationId = unanswered.get(content) ?? crypto.randomUUID()
    unanswered.delete(content)
    const names = { title: eventTitle(draft), provider: PROVIDER_NAMES[provider] }
    function build(): ExternalCommand {
      const ids = { tempId: `temp-${operationId}`, operationId, nowIso: new Date().toISOString() }
      const command = buildExternalCreate(draft, provider, ids)
      // Judged by its calendar alone: a temporary id is never writable.
      const { writable } = resolveEventWritability({ ...command.optimisticEvent, id: operationId }, accounts())
      if (!writable) throw new Error('Calendar is read-only')
      return command
    }
    const creation = write(build, { pending: m.calendarCreatePending(names), synced: m.calendarCreatedIn(names) })
    creation.catch((error: unknown) => {
      if (getBusinessCode(error) === undefined) unanswered.set(content, operationId)
    })
    return creation
  }

  function update(cached: CalendarEvent, patch: CalendarEventPatch, provider: ExternalProvider): Promise<WriteOutcome> {
    const names = { provider: PROVIDER_NAMES[provider] }
    function build(): ExternalCommand {
      assertWritable(cached)
      return buildExternalUpdate(cached, withMovedRule(cached, patch), provider, crypto.randomUUID())
    }
    return write(build, { pending: m.calendarUpdatePending(names), synced: m.calendarUpdatedIn(names) })
  }

  function remove(cached: CalendarEvent, scope: ScopeChoice, provider: ExternalProvider): Promise<WriteOutcome> {
    const names = { provider: PROVIDER_NAMES[provider] }
    function build(): ExternalCommand {
      assertWritable(cached)
      return buildExternalDelete(cached, scope, provider, crypto.randomUUID())
    }
    return write(build, { pending: m.calendarUpdatePending(names), synced: m.calendarDeletedIn(names) })
  }

  return { create, update, remove }
}
