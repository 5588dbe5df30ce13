import type { OAuthFlowState, OAuthFlowTarget } from '#renderer/oauth/oauth-flow-store'
import type { ConnectState } from './connector-status-label'

/** How far the page's authorisation is for one app or connector. */
export function connectStateOf(state: OAuthFlowState, isTarget: (target: OAuthFlowTarget) => boolean): ConnectState {
  if (state.phase === 'idle' || state.target === null || !isTarget(state.target)) return 'idle'
  return state.phase === 'preparing' ? 'starting' : 'waiting'
}
