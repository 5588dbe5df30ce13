import type { OAuthFlowEnd } from '#renderer/oauth/oauth-flow-store'

/** The authorisation of a connector that was just added ("claim"), or of one from the list. */
export type CustomConnectorFlowTarget = 'claim' | { readonly connectorId: string }

export type CustomConnectorFlowOutcome =
  | { readonly kind: 'none' }
  /** The connector exists, but the user left before it was connected. */
  | { readonly kind: 'claim-fallback' }
  | { readonly kind: 'connect-failure'; readonly connectorId: string; readonly cause: unknown }

/** What the user has to be told. A provider that refused has said so itself. */
export function classifyCustomConnectorFlowEnd(
  target: CustomConnectorFlowTarget,
  { reason, cause }: OAuthFlowEnd,
): CustomConnectorFlowOutcome {
  if (target === 'claim') return { kind: reason === 'dismissed' ? 'claim-fallback' : 'none' }
  return reason === 'failed' && cause !== undefined ? { kind: 'connect-failure', ...target, cause } : { kind: 'none' }
}
