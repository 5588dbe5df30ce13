import { useQuery } from '@tanstack/react-query'
import { useId } from 'react'
import { userProfileRepo } from '#renderer/data/account/user-profile-repo'
import { useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/mcp-access'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import type { McpConsentInfo } from './mcp-access-repo'
import { McpClientFavicon } from './mcp-client-favicon'
import type { ConsentDecideError } from './use-mcp-consent'

const DECIDE_ERRORS: Record<ConsentDecideError, () => string> = {
  unauthorized: m.mcpConsentSignedOut,
  rate_limited: m.mcpConsentTooMany,
  invalid: m.mcpConsentExpired,
  unknown: m.mcpConsentNotSent,
  unsafe: m.mcpConsentUnsafe,
}

const CARD = 'flex w-full max-w-96 flex-col items-center rounded-xl bg-card p-6 text-center shadow-raised'

interface McpConsentCardProps {
  readonly info: McpConsentInfo
  readonly decidingApprove: boolean | null
  readonly decideError: ConsentDecideError | null
  readonly onDecide: (approve: boolean) => void
  readonly onSwitchAccount: () => void
}

export function McpConsentCard(props: McpConsentCardProps) {
  const { info, decidingApprove, decideError, onDecide, onSwitchAccount } = props
  const { data: profile } = useQuery(userProfileRepo.userProfileQuery(useAccessToken()))
  const titleId = useId()
  const name = info.clientName ?? m.mcpConsentUnnamed()
  const isDeciding = decidingApprove !== null

  const answer = (approve: boolean, label: string) => (
    <Button
      size="lg"
      variant={approve ? 'default' : 'outline'}
      className="flex-1"
      disabled={isDeciding}
      onClick={() => onDecide(approve)}
    >
      {decidingApprove === approve && <Spinner data-icon="inline-start" />}
      {label}
    </Button>
  )

  return (
    <section aria-labelledby={titleId} className={CARD}>
      <McpClientFavicon name={name} host={info.redirectUriHost} />
      <h1 id={titleId} className="mt-4 font-serif text-xl font-semibold text-balance wrap-anywhere">
        {m.mcpConsentTitle({ name })}
      </h1>
      <p className="mt-2 text-row text-balance text-muted-foreground">{m.mcpConsentScope()}</p>
      <div className="mt-5 flex w-full flex-wrap items-center justify-between gap-x-3 rounded-lg bg-foreground/4 px-3 py-2 text-start text-row">
        <p className="min-w-0">
          <span className="block text-xs text-muted-foreground">{m.mcpConsentAccount()}</span>
          <span className="block truncate">{profile?.email ?? profile?.name}</span>
        </p>
        <Button variant="link" className="px-0" disabled={isDeciding} onClick={onSwitchAccount}>
          {m.mcpConsentSwitchAccount()}
        </Button>
      </div>
      {decideError && (
        <p role="alert" className="mt-4 text-row text-balance text-destructive">
          {DECIDE_ERRORS[decideError]()}
        </p>
      )}
      <div className="mt-5 flex w-full gap-2">
        {answer(false, m.mcpConsentDeny())}
        {answer(true, m.mcpConsentAllow())}
      </div>
      {info.redirectUriHost && (
        <p className="mt-4 text-xs wrap-anywhere text-muted-foreground">
          {m.mcpConsentReturn({ host: info.redirectUriHost })}
        </p>
      )}
    </section>
  )
}

/** Shown after an answer that goes to an application instead of a web page, since this page then stays open. */
export function McpConsentDoneCard({ info, redirectUri }: { info: McpConsentInfo; redirectUri: string }) {
  const name = info.clientName ?? m.mcpConsentUnnamed()
  return (
    <section className={CARD}>
      <McpClientFavicon name={name} host={info.redirectUriHost} />
      <h1 className="mt-4 font-serif text-xl font-semibold text-balance wrap-anywhere">
        {m.mcpConsentDoneTitle({ name })}
      </h1>
      <p className="mt-2 text-row text-balance text-muted-foreground">{m.mcpConsentDone()}</p>
      <a href={redirectUri} className={buttonClassNames({ size: 'lg', variant: 'outline', className: 'mt-5' })}>
        {m.mcpConsentOpen({ name })}
      </a>
    </section>
  )
}
