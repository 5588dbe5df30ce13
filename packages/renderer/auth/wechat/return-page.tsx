import { Link, useNavigate, useSearch } from '@tanstack/react-router'
import { useEffect, useRef, useState } from 'react'
import { persistAuthToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/wechat'
import { buttonClassNames } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import { authRepo } from '../auth-repo'
import { completeWeChatWebLogin, type WeChatCallback } from './complete-web-login'

export function WeChatReturnPage() {
  const navigate = useNavigate()
  const search = useSearch({ from: '/auth/wechatWebLoginRedirect' })
  return (
    <main className="grid min-h-dvh place-items-center bg-background text-foreground">
      <WeChatWebLoginRedirectContent search={search} navigateTo={(route) => navigate({ href: route, replace: true })} />
    </main>
  )
}

interface WeChatWebLoginRedirectContentProps {
  readonly search: WeChatCallback
  readonly navigateTo: (route: string) => Promise<void>
}

/** Finishes the sign-in of a user who comes back from WeChat. */
export function WeChatWebLoginRedirectContent({ search, navigateTo }: WeChatWebLoginRedirectContentProps) {
  const [isFailed, setFailed] = useState(false)
  const isStarted = useRef(false)

  useEffect(() => {
    // A code is good for one sign-in.
    if (isStarted.current) return
    isStarted.current = true
    void completeWeChatWebLogin(search, { oauthLogin: authRepo.oauthLogin, persistAuthToken }).then((outcome) => {
      if (outcome.kind === 'success') return navigateTo(outcome.redirectTo)
      setFailed(true)
    })
  }, [search, navigateTo])

  if (!isFailed) {
    return (
      <p className="flex items-center gap-2 text-sm text-muted-foreground">
        <Spinner />
        {m.weChatSigningIn()}
      </p>
    )
  }
  return (
    <div className="flex max-w-80 flex-col items-center text-center">
      <TessaLoomWordmarkLogo className="mb-9 h-7 w-auto" />
      <h1 className="font-serif text-2xl font-semibold text-balance">{m.weChatFailed()}</h1>
      <Link to="/auth" className={buttonClassNames({ size: 'lg', className: 'mt-6' })}>
        {m.weChatReturn()}
      </Link>
    </div>
  )
}
