import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { EDIT_SCOPES, type EditScope } from '#shared/backend-api/calendar'
import type { CalendarEvent, ScopeChoice } from '../model/calendar-event'
import { isRecurring, resolveOccurrenceKey } from '../model/event-identity'

export interface ScopeQuestion {
  readonly mode: 'edit' | 'delete'
  readonly target: CalendarEvent
  readonly recurrenceChanged?: boolean
  readonly colorChanged?: boolean
  readonly timeChanged?: boolean
}

export interface ScopeRequest extends ScopeQuestion {
  /** The first one is the default. */
  readonly scopes: readonly EditScope[]
  /** Null cancels. */
  answer(scope: EditScope | null): void
}

export function offeredScopes({ target, recurrenceChanged, colorChanged }: ScopeQuestion): EditScope[] {
  const allowed = EDIT_SCOPES.filter((scope) => target.editScopes?.includes(scope) ?? true)
  const hasOccurrence = resolveOccurrenceKey(target) !== undefined
  // One occurrence has no rule and no color of its own.
  const offered = allowed.filter((scope) =>
    scope === 'single' ? !recurrenceChanged && !colorChanged : scope === 'all' || hasOccurrence,
  )
  return offered.length > 0 ? offered : ['single']
}

export type ScopeChooser = ReturnType<typeof createScopeChooser>

export function createScopeChooser() {
  const request = createExternalStore<ScopeRequest | null>(null)

  /** Asks which part of a series is meant. Resolves to null when cancelled, and at once for a single event. */
  function ask(question: ScopeQuestion): Promise<ScopeChoice | null> {
    if (!isRecurring(question.target)) return Promise.resolve({})
    request.get()?.answer(null)
    return new Promise((resolve) => {
      function answer(editScope: EditScope | null): void {
        request.set(null)
        resolve(editScope && { editScope, occurrenceKey: resolveOccurrenceKey(question.target) })
      }
      request.set({ ...question, scopes: offeredScopes(question), answer })
    })
  }

  return { request, ask }
}
