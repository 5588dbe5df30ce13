/*
 * Shows the composer's last submitted input as JSON in a side panel; this component does not send
 * it anywhere. A submission replaces the one before it, and the close button sets the state back
 * to null, which leaves the layout without a panel.
 */
import { useState } from 'react'
import { HomeComposer } from '#renderer/chat/composer/home-composer'
import type { SendInput } from '#renderer/chat/engine/agent-chat-request'
import { AskStaticSplitLayout } from '#renderer/chat/surface/ask-static-layout'
import { useAccessToken } from '#renderer/foundation/session/session'
import { SurfaceHeader, SurfaceHeaderCloseButton, SurfaceHeaderTitle } from '#renderer/ui/surface-header'

/** The frame of a page below /ai with the stand-alone composer. The side panel shows what the composer hands over. */
export function AskPage() {
  const token = useAccessToken()
  const [submitted, setSubmitted] = useState<SendInput | null>(null)
  const panel = submitted && (
    <section aria-label="Submitted" className="size-full overflow-y-auto">
      <SurfaceHeader className="ps-3">
        <SurfaceHeaderCloseButton onClick={() => setSubmitted(null)} />
        <SurfaceHeaderTitle>Submitted</SurfaceHeaderTitle>
      </SurfaceHeader>
      <pre className="p-4 text-xs wrap-anywhere whitespace-pre-wrap">{JSON.stringify(submitted, null, 2)}</pre>
    </section>
  )
  // The token is also the composer's key: when it changes, React mounts a new composer and the old
  // one's state is gone, while `submitted` stays.
  return (
    <AskStaticSplitLayout sidePanel={panel}>
      <HomeComposer key={token} token={token} className="mt-auto px-6 pb-4" onSubmit={setSubmitted} />
    </AskStaticSplitLayout>
  )
}
