import { getRouteApi } from '@tanstack/react-router'
import { isCancelledOperation } from '#renderer/foundation/platform/ipc-result'
import { signOutSession } from '#renderer/foundation/session/session'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { toHttpUrl } from '#shared/diagnostic-feedback/http-url'
import { McpConsentCard, McpConsentDoneCard } from './mcp-consent-card'
import { McpConsentErrorView, McpConsentFrame, McpConsentLoadingView } from './mcp-consent-views'
import { useMcpConsent } from './use-mcp-consent'

const route = getRouteApi('/(authenticated)/mcp/oauth')

/** Where the backend sends a browser whose user an outside program asks for access. */
export function McpConsentPage() {
  const { request_id: requestId } = route.useSearch()
  const navigate = route.useNavigate()
  const consent = useMcpConsent(requestId)
  const { info, loadError, redirectUri } = consent

  const showSignIn = (redirect: string) => navigate({ to: '/auth', search: { redirect } })

  async function switchAccount(): Promise<void> {
    const address = location.href
    try {
      await signOutSession('manual_logout')
      await showSignIn(address)
    } catch (error) {
      if (!isCancelledOperation(error)) reportRendererError(error, 'auth', { scope: 'switch-account' })
    }
  }

  function renderContent() {
    if (consent.isLoading) return <McpConsentLoadingView />
    if (info === undefined) {
      return <McpConsentErrorView kind={loadError ?? 'unknown'} onSignIn={() => void showSignIn(location.href)} />
    }
    // A web page replaces this one at once.
    if (redirectUri !== undefined && toHttpUrl(redirectUri) === null) {
      return <McpConsentDoneCard info={info} redirectUri={redirectUri} />
    }
    return (
      <McpConsentCard
        info={info}
        decidingApprove={consent.decidingApprove}
        decideError={consent.decideError}
        onDecide={consent.decide}
        onSwitchAccount={() => void switchAccount()}
      />
    )
  }

  return <McpConsentFrame>{renderContent()}</McpConsentFrame>
}
