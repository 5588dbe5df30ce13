import { useState } from 'react'
import type { LoginAccount } from './code-account'
import { OtpCodeScreen } from './otp-code-screen'
import { SignInLayout } from './sign-in-layout'
import { type IssuedCode, SignInMainScreen } from './sign-in-main-screen'
import { switchScreen } from './switch-screen'
import { WeChatSignInScreen } from './wechat/sign-in-screen'

type Screen =
  | { readonly kind: 'main'; readonly lastAccount?: string }
  | { readonly kind: 'otp'; readonly loginAccount: LoginAccount; readonly issued: IssuedCode }
  | { readonly kind: 'wechat' }

export function SignInPage() {
  const [screen, setScreen] = useState<Screen>({ kind: 'main' })
  const show = (next: Screen) => switchScreen(() => setScreen(next))
  const goBack = () => show({ kind: 'main', lastAccount: screen.kind === 'otp' ? screen.loginAccount.account : '' })

  return (
    <SignInLayout brand={screen.kind === 'main' ? 'full' : 'name'}>
      {screen.kind === 'main' && (
        <SignInMainScreen
          lastAccount={screen.lastAccount}
          onAccountSubmit={(loginAccount, issued) => show({ kind: 'otp', loginAccount, issued })}
          onWeChatClick={() => show({ kind: 'wechat' })}
        />
      )}
      {screen.kind === 'otp' && <OtpCodeScreen {...screen} onBack={goBack} />}
      {screen.kind === 'wechat' && <WeChatSignInScreen onBack={goBack} />}
    </SignInLayout>
  )
}
