import type { ReactNode } from 'react'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import * as m from '#renderer/messages/mcp-access'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { Spinner } from '#renderer/ui/spinner'
import { TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import type { McpAccessErrorKind } from './mcp-access-error'

export function McpConsentFrame({ children }: { children: ReactNode }) {
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-9 bg-background p-4 text-foreground">
      <TessaLoomWordmarkLogo className="h-7 w-auto" />
      {children}
    </main>
  )
}

export function McpConsentLoadingView() {
  return (
    <p role="status" className="flex min-h-70 items-center gap-2 text-row text-muted-foreground">
      <Spinner aria-hidden="true" />
      {m.mcpConsentLoading()}
    </p>
  )
}

const ERRORS = {
  unauthorized: { title: m.mcpConsentSignedOutTitle, description: m.mcpConsentSignedOut },
  rate_limited: { title: m.mcpConsentTooManyTitle, description: m.mcpConsentTooMany },
  invalid: { title: m.mcpConsentExpiredTitle, description: m.mcpConsentExpired },
  unknown: { title: m.mcpConsentFailedTitle, description: m.mcpConsentFailed },
}

export function McpConsentErrorView({ kind, onSignIn }: { kind: McpAccessErrorKind; onSignIn: () => void }) {
  const { title, description } = ERRORS[kind]
  return (
    <div role="alert">
      <PageEmptyState
        icon={<StatusIconWarning />}
        title={title()}
        message={description()}
        action={kind === 'unauthorized' && <Button onClick={onSignIn}>{m.mcpConsentSignIn()}</Button>}
      />
    </div>
  )
}
