/*
 * Shows how an authorisation ended and hands the result on as soon as it is mounted. The effect
 * informs the opener and the broadcast channel, runs the success callback and may close the
 * window. If the window stays, one that was opened for the flow offers to close itself, and any
 * other offers ways back to the application or the site.
 */
import { useEffect, useEffectEvent } from 'react'
import { useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/oauth'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import { broadcastOAuthResult, postOAuthResultToOpener } from './mcp-oauth-channel'
import { type McpResultSearch, mcpResultReasonMessage } from './mcp-result-contract'

interface McpResultContentProps {
  readonly search: McpResultSearch
  /** The address speaks of a success that did not happen. */
  readonly isRefuted: boolean
  /** Proves to the opener that this window belongs to its flow. */
  readonly popupFlowId: string | undefined
  readonly isOpenedWindow: boolean
  /** Absent where the desktop application cannot be installed. */
  readonly desktopReturnUrl: string | undefined
  readonly onSuccess: () => void
  readonly navigateToApps: () => void
}

/** Reports the result to the window that waits for it, and leads the user back there. */
export function McpResultContent({ search, isRefuted, popupFlowId, isOpenedWindow, ...props }: McpResultContentProps) {
  const { status, reason } = search
  // The page passes isRefuted as false until its check has answered, so the success title can
  // appear first and then give way to the failure.
  const isAllowed = status === 'success' && !isRefuted

  // An effect event reads the current props without being a dependency, so the effect below can
  // run on mount alone.
  const report = useEffectEvent(() => {
    // The id is left out rather than set to undefined, because the channel's schema declares it
    // with exactOptional, which rejects an explicit undefined.
    const result = { status, ...(popupFlowId !== undefined && { popupFlowId }) }
    // Both messages go out before the window may close below.
    postOAuthResultToOpener(result)
    broadcastOAuthResult(result)
    if (status === 'success') props.onSuccess()
    // Other failures stay readable. Whoever has just cancelled needs no explanation.
    if (isOpenedWindow && (status === 'success' || reason?.endsWith('access_denied'))) window.close()
  })
  useEffect(() => report(), [])

  return (
    <main className="grid min-h-dvh place-items-center bg-background p-6 text-foreground">
      <div className="flex max-w-80 flex-col items-center text-center">
        <TessaLoomWordmarkLogo className="mb-9 h-7 w-auto" />
        <h1 className="font-serif text-2xl font-semibold text-balance">
          {isAllowed ? m.oauthConnectedTitle() : m.oauthNotConnectedTitle()}
        </h1>
        {!isAllowed && <p className="mt-2 text-balance text-muted-foreground">{mcpResultReasonMessage(reason)}</p>}
        {isOpenedWindow ? <CloseWindow /> : <WaysBack {...props} isAllowed={isAllowed} />}
      </div>
    </main>
  )
}

function CloseWindow() {
  return (
    <>
      <p className="mt-2 text-muted-foreground">{m.oauthCloseHint()}</p>
      <Button size="lg" className="mt-6" onClick={() => window.close()}>
        {m.oauthCloseWindow()}
      </Button>
    </>
  )
}

interface WaysBackProps extends Pick<McpResultContentProps, 'desktopReturnUrl' | 'navigateToApps'> {
  readonly isAllowed: boolean
}

/**
 * A signed-out user who has a link to the application sees only that link. Without a link the
 * button appears whatever the session, so one way on is left in either case.
 */
function WaysBack({ desktopReturnUrl, navigateToApps, isAllowed }: WaysBackProps) {
  const isSignedIn = useAccessToken() !== ''
  return (
    <>
      <div className="mt-6 flex flex-wrap justify-center gap-2">
        {desktopReturnUrl && (
          <a href={desktopReturnUrl} className={buttonClassNames({ size: 'lg' })}>
            {m.oauthOpenApp()}
          </a>
        )}
        {(isSignedIn || !desktopReturnUrl) && (
          <Button size="lg" variant={desktopReturnUrl ? 'ghost' : 'default'} onClick={navigateToApps}>
            {m.oauthContinueHere()}
          </Button>
        )}
      </div>
      {desktopReturnUrl && isAllowed && (
        <p className="mt-4 text-xs text-balance text-muted-foreground">{m.oauthReturnHint()}</p>
      )}
    </>
  )
}
