import { describeOAuthFlowBanner, OAuthFlowBanner } from '#renderer/oauth/oauth-flow-banner'
import { PROVIDER_NAMES } from '../model/calendar-event'
import { ReconnectBanner } from './reconnect-banner'
import type { CalendarAccountsController } from './use-calendar-accounts'

/** Above the grid: what a linked account or a running connection needs from the user. */
export function AccountNotices({ controller }: { readonly controller: CalendarAccountsController }) {
  const { accounts, flow, connect, connectingProvider } = controller
  const banner = describeOAuthFlowBanner(flow.state)
  return (
    <>
      {accounts
        .filter(({ needsReconnect }) => needsReconnect)
        .map(({ provider }) => (
          <ReconnectBanner
            key={provider}
            providerName={PROVIDER_NAMES[provider]}
            isConnecting={connectingProvider !== undefined}
            onReconnect={() => connect(provider)}
          />
        ))}
      {banner && (
        <div className="mx-3 mb-2">
          <OAuthFlowBanner view={banner} onCancel={flow.cancel} onReopen={() => void flow.reopen()} />
        </div>
      )}
    </>
  )
}
