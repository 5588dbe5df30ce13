import { useState } from 'react'
import { appEnv } from '#renderer/foundation/env/app-env'
import * as m from '#renderer/messages/wechat'
import { SignInBackButton } from '../sign-in-back-button'
import { markWeChatSignIn } from './sign-in-mark'

const QR_LOGIN_URL = 'https://open.weixin.qq.com/connect/qrconnect'

export const isWeChatOffered = appEnv.weChatAppId !== undefined && appEnv.weChatRedirectUri !== undefined

export function WeChatSignInScreen({ onBack }: { onBack: () => void }) {
  return (
    <div className="flex flex-col items-center">
      <h1 className="mb-6 font-display text-2xl font-semibold">{m.weChatTitle()}</h1>
      <WeChatQrLogin />
      <SignInBackButton onClick={onBack} />
    </div>
  )
}

/** WeChat's own page with the code to scan; it leads back to the application by the redirect address. */
function WeChatQrLogin() {
  const [address] = useState(createQrLoginAddress)
  return <iframe title={m.weChatTitle()} src={address} className="h-100 w-75 rounded-lg border-0 bg-white" />
}

function createQrLoginAddress(): string {
  const query = new URLSearchParams({
    appid: appEnv.weChatAppId ?? '',
    redirect_uri: appEnv.weChatRedirectUri ?? '',
    response_type: 'code',
    scope: 'snsapi_login',
    state: markWeChatSignIn(),
  })
  return `${QR_LOGIN_URL}?${query}#wechat_redirect`
}
