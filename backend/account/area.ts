import { createHash } from 'node:crypto'
import type { User } from '#shared/backend-api/user'
import type { BackendArea } from '../area'
import { createRecord } from './account-data'
import { addAuthCalls, type SignInRules } from './auth-calls'
import { createCaptcha } from './captcha'
import { addUserCalls } from './user-calls'

declare module './account-data' {
  interface AccountData {
    user: Omit<User, 'avatar'> & { avatarFileId?: string }
    settings: Record<string, string>
  }
}

const DEFAULT_SIGN_IN: SignInRules = { needsCaptcha: false, isMainland: false }

export const accountArea: BackendArea = {
  emptyData: (name) => ({
    user: {
      uid: createHash('sha256').update(name).digest('hex').slice(0, 32),
      name: name.replace(/@.*/, ''),
      createTime: Date.now(),
      ...(name.includes('@') && { email: name, bindings: [{ type: 'email', account: name }] }),
    },
    settings: createRecord(),
  }),

  start({ routes, store, files, sockets, signInCodes }) {
    const captcha = createCaptcha()
    const signIn = { ...DEFAULT_SIGN_IN }
    addAuthCalls(routes, { store, sockets, captcha, rules: signIn, codes: signInCodes })
    addUserCalls(routes, { files, sockets })

    return {
      readers: { captchaLeft: () => captcha.lastLeft() },
      commands: {
        auth({ account, revoke, captcha: needsCaptcha, mainland }) {
          if (needsCaptcha !== undefined) signIn.needsCaptcha = needsCaptcha
          if (mainland !== undefined) signIn.isMainland = mainland
          if (!revoke) return
          for (const { name } of store.select(account)) store.tokensOf(name).forEach(store.signOut)
          store.save()
          sockets.closeUnauthorized()
        },
      },
      reset(accountName) {
        if (accountName === undefined) Object.assign(signIn, DEFAULT_SIGN_IN)
      },
    }
  },
}
