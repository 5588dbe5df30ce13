import type { OAuthFlowEnd } from '../../oauth/oauth-flow-store'

/**
 * What an authorisation was for: a new connector that its form is still saving, one that was saved a moment ago
 * ("claim"), or one from the list.
 */
export type CustomConnectorFlowTarget = 'create' | 'claim' | { readonly connectorId: string }

export type CustomConnectorFlowOutcome =
  | { readonly kind: 'none' }
  /** The connector exists, but the user left before it was connected. */
  | { readonly kind: 'claim-fallback' }
  | { readonly kind: 'form-failure'; readonly cause: unknown }
  | { readonly kind: 'connect-failure'; readonly connectorId: string; readonly cause: unknown }

/** What the user has to be told. A provider that refused has said so itself. */
export function classifyCustomConnectorFlowEnd(
  target: CustomConnectorFlowTarget,
  { reason, cause }: OAuthFlowEnd,
): CustomConnectorFlowOutcome {
  if (target === 'claim') return { kind: reason === 'dismissed' ? 'claim-fallback' : 'none' }
  if (reason !== 'failed' || cause === undefined) return { kind: 'none' }
  return target === 'create' ? { kind: 'form-failure', cause } : { kind: 'connect-failure', ...target, cause }
}
