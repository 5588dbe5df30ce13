import { connectionTransitions } from './connection-transitions'
import { firmwareTransitions } from './firmware-transitions'
import type { RingLinkEvent, RingLinkEventOf } from './link-events'
import type { RingLinkState } from './link-state'
import { onlineTransitions } from './online-transitions'
import { renameTransitions } from './rename-transitions'
import type { RingLinkReducers } from './transition-steps'

const RING_LINK_EVENT_REDUCERS: RingLinkReducers = {
  ...connectionTransitions,
  ...onlineTransitions,
  ...renameTransitions,
  ...firmwareTransitions,
}

function reduce<Type extends RingLinkEvent['type']>(state: RingLinkState, type: Type, event: RingLinkEventOf<Type>) {
  return RING_LINK_EVENT_REDUCERS[type](state, event)
}

/** Returns the very same state when the event does not apply. */
export function transitionRingLinkState(state: RingLinkState, event: RingLinkEvent): RingLinkState {
  return state.phase.kind === 'destroyed' && event.type !== 'DESTROY' ? state : reduce(state, event.type, event)
}
