import type { ActiveDeliveryHistory } from './history-context'
import { settleVoiceInputHistoryTransition, type VoiceInputHistoryAction } from './history-transitions'
import type { VoiceInputEffect } from './session-effects'
import type { VoiceInputEvent } from './session-events'
import { voiceInputReducer } from './session-reducer'
import { createInitialVoiceInputState, type VoiceInputState } from './session-state'
import { toVoiceInputSnapshot } from './voice-input-snapshot'
import type { VoiceInputSnapshot } from './voice-input-snapshot-schema'

export interface VoiceInputReplayStep {
  readonly event: VoiceInputEvent
  readonly state: VoiceInputState
  readonly effects: readonly VoiceInputEffect[]
  readonly history: readonly VoiceInputHistoryAction[]
  readonly snapshot: VoiceInputSnapshot
}

/** Replays events through the reducer only: nothing is recorded, typed or stored. */
export function* replayVoiceInputEvents(events: Iterable<VoiceInputEvent>): Generator<VoiceInputReplayStep> {
  let state = createInitialVoiceInputState(0)
  let activeDelivery: ActiveDeliveryHistory | null = null
  let entrySeq = 0

  for (const event of events) {
    const previousState = state
    const transition = voiceInputReducer(previousState, event)
    state = transition.state
    const settlement = settleVoiceInputHistoryTransition({ previousState, nextState: state, event, activeDelivery })
    if (settlement.clearActiveDelivery) activeDelivery = null
    for (const action of settlement.actions) {
      if (action.type === 'add') entrySeq += 1
      if ((action.type === 'add' || action.type === 'replace_entry') && action.trackDelivery) {
        const entryId = action.type === 'add' ? `entry-${entrySeq}` : action.entryId
        activeDelivery = { ...action.trackDelivery, entryId }
      }
    }
    yield {
      event,
      state,
      effects: transition.effects,
      history: settlement.actions,
      snapshot: toVoiceInputSnapshot(state),
    }
  }
}
