import type {
  ActiveDeliveryHistory,
  VoiceInputHistoryTransitionInput,
} from '#shared/voice-input-domain/history-context'
import {
  settleVoiceInputHistoryTransition,
  type VoiceInputHistoryAction,
} from '#shared/voice-input-domain/history-transitions'
import type { VoiceInputEvent } from '#shared/voice-input-domain/session-events'
import type { VoiceInputState } from '#shared/voice-input-domain/session-state'
import type { VoiceHistoryStore } from '../ports/history-services'

/** The application that had the focus when the user began to speak. */
export interface FrontmostApp {
  readonly app?: string
  readonly bundleId?: string
}

/** Where, when and by whom a take was spoken. Much may have changed when its text is there. */
export interface TakeOrigin extends FrontmostApp {
  readonly owner?: string
  readonly timestamp: number
}

export interface HistoryRecorder {
  /** Returns whether the history has the words now. */
  record(
    previousState: VoiceInputState,
    nextState: VoiceInputState,
    event: VoiceInputEvent,
    context: TakeOrigin & Pick<VoiceInputHistoryTransitionInput, 'fallbackSelectedText' | 'isWaiting'>,
  ): boolean
}

/** Applies each session step to the history. */
export function createHistoryRecorder(history: VoiceHistoryStore): HistoryRecorder {
  let activeDelivery: ActiveDeliveryHistory | null = null

  function apply(action: VoiceInputHistoryAction, { owner, timestamp }: TakeOrigin): void {
    switch (action.type) {
      case 'add':
      case 'replace_entry': {
        const entry = { ...action.entry, ...(owner !== undefined && { owner }), timestamp }
        const replaced = action.type === 'replace_entry' ? history.historyReplaceEntry(action.entryId, entry) : null
        const { id } = replaced ?? history.historyAdd(entry)
        if (action.trackDelivery) activeDelivery = { ...action.trackDelivery, entryId: id }
        break
      }
      case 'update_outcome':
        history.historyUpdateOutcome(action.entryId, action.outcome)
        break
      case 'delete':
        void history.historyDelete(action.entryId)
        break
    }
  }

  return {
    record(previousState, nextState, event, context) {
      const input = { previousState, nextState, event, activeDelivery, ...context }
      const { actions, clearActiveDelivery } = settleVoiceInputHistoryTransition(input)
      if (clearActiveDelivery) activeDelivery = null
      for (const action of actions) apply(action, context)
      return actions.some(({ type }) => type === 'add' || type === 'replace_entry')
    },
  }
}
