import { useMutation } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { IdentityProvider } from '#renderer/foundation/env/app-env'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { oauthInBrowser } from '#renderer/messages/oauth'
import * as m from '#renderer/messages/sign-in'
import { Spinner } from '#renderer/ui/spinner'
import { authRepo } from './auth-repo'
import { requestIdentityToken } from './provider/request-identity-token'
import { SignInButton } from './sign-in-button'
import { showProviderSignInError } from './sign-in-errors'
import { useFinishSignIn } from './use-finish-sign-in'

const NAMES: Readonly<Record<IdentityProvider, string>> = { google: 'Google', apple: 'Apple', microsoft: 'Microsoft' }

export function ProviderButtons({ providers }: { providers: readonly IdentityProvider[] }) {
  useEffect(() => {
    // A sign-in that is finished in the browser later must not bring another account into the running session.
    return () => void getDesktopBridge()?.oauthLoopback.cancel()
  }, [])
  return providers.map((provider) => <ProviderButton key={provider} provider={provider} />)
}

function ProviderButton({ provider }: { provider: IdentityProvider }) {
  const finishSignIn = useFinishSignIn()
  const signIn = useMutation({
    mutationKey: ['oauth', 'login', provider],
    async mutationFn() {
      const identityToken = await requestIdentityToken(provider)
      await finishSignIn(await authRepo.oauthLogin({ type: provider, identityToken }))
    },
    onError: (error) => showProviderSignInError(error, NAMES[provider]),
  })

  const isInBrowser = signIn.isPending && getDesktopBridge() !== null
  // The button stays usable while the browser is open: pressing it again, or another one, starts again.
  return (
    <SignInButton
      icon={signIn.isPending && <Spinner />}
      label={isInBrowser ? oauthInBrowser() : m.signInWithProvider({ provider: NAMES[provider] })}
      onClick={() => signIn.mutate()}
    />
  )
}
