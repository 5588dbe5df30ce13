/*
 * Turns the state of a running flow into the words and the control of a banner, and draws them. A
 * plain function picks the title, the description and the form of the reopen control; the
 * component renders the view it is given and reports clicks. An idle flow and a popup give no
 * view, so the caller leaves the banner out then.
 */
import { useId } from 'react'
import { ControlIconArrowUpRight } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/oauth'
import { uiCancel } from '#renderer/messages/ui'
import { Button, buttonClassNames } from '#renderer/ui/button'
import type { OAuthFlowState } from './oauth-flow-store'

export interface OAuthBannerView {
  readonly title: string
  readonly description: string
  /**
   * A link is followed by the browser itself and does not call onReopen; a button does. The
   * disabled form holds the place until there is an address to open.
   */
  readonly reopen: {
    readonly kind: 'link' | 'button' | 'disabled'
    readonly label: string
    /** Of a link. */
    readonly href?: string
  }
}

/** Null when nothing needs to be said: a popup speaks for itself. */
export function describeOAuthFlowBanner(state: OAuthFlowState): OAuthBannerView | null {
  if (state.phase === 'idle') return null
  // While preparing, the state carries only the browser's kind; the handle comes with the
  // authorizing phase.
  const kind = state.phase === 'preparing' ? state.browserKind : state.browser.kind
  if (kind === 'popup') return null
  const label = m.oauthReopen()
  if (kind === 'blocked') {
    // The address is known only from the authorizing phase on. It is then offered as a link, since
    // a click of the user's own can open the window that was refused before.
    const href = state.phase === 'authorizing' ? state.authUrl : undefined
    return {
      title: m.oauthPopupBlocked(),
      description: m.oauthPopupBlockedHint(),
      reopen: href === undefined ? { kind: 'disabled', label } : { kind: 'link', label, href },
    }
  }
  // Undefined while preparing, or when the external handle has no status yet. Both read as
  // waiting.
  const status = state.phase === 'authorizing' && state.browser.kind === 'external' ? state.browser.status : undefined
  const descriptions = { opened: m.oauthOpened, failed: m.oauthOpenFailed }
  return {
    title: m.oauthInBrowser(),
    description: (status === undefined ? m.oauthWaiting : descriptions[status])(),
    reopen: { kind: state.phase === 'preparing' ? 'disabled' : 'button', label },
  }
}

interface OAuthFlowBannerProps {
  readonly view: OAuthBannerView
  readonly onCancel: () => void
  readonly onReopen: () => void
}

export function OAuthFlowBanner({ view: { title, description, reopen }, onCancel, onReopen }: OAuthFlowBannerProps) {
  // Ties the section's label to its heading by an id that stays unique if several banners are on
  // the page.
  const titleId = useId()
  return (
    <section
      aria-labelledby={titleId}
      className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2.5 rounded-lg border border-border bg-card px-3.5 py-3 text-row"
    >
      <div aria-live="polite" aria-atomic="true" className="min-w-40 flex-1">
        <h2 id={titleId} className="font-semibold">
          {title}
        </h2>
        <p className="text-muted-foreground">{description}</p>
      </div>
      <div className="flex gap-2">
        <Button variant="ghost" onClick={onCancel}>
          {uiCancel()}
        </Button>
        {reopen.kind === 'link' ? (
          <a
            href={reopen.href}
            target="_blank"
            rel="noopener noreferrer"
            className={buttonClassNames({ variant: 'outline' })}
          >
            {reopen.label}
            <ControlIconArrowUpRight />
          </a>
        ) : (
          <Button variant="outline" disabled={reopen.kind === 'disabled'} onClick={onReopen}>
            {reopen.label}
            <ControlIconArrowUpRight />
          </Button>
        )}
      </div>
    </section>
  )
}
