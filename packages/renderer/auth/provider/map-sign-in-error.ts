import * as m from '#renderer/messages/sign-in'
import * as texts from '#renderer/messages/sign-in-provider'
import { SIGN_IN_IN_PROGRESS } from './request-identity-token'

type Category = 'BROWSER' | 'POPUP' | 'TIMEOUT' | 'UNKNOWN'

export interface MappedSignInError {
  readonly userMessage: string
  readonly category: Category
}

/** Failures that the user can act on. The first match counts. */
const KNOWN: readonly (readonly [RegExp, Category, () => string])[] = [
  [/timed out/i, 'TIMEOUT', m.signInBrowserTimedOut],
  [/open system browser/i, 'BROWSER', m.signInBrowserNotOpened],
  [/popup was blocked/i, 'POPUP', texts.providerPopupBlocked],
  [new RegExp(SIGN_IN_IN_PROGRESS), 'POPUP', texts.providerInProgress],
]

/** Says nothing that would help a user. */
const GENERIC = /^$|unknown|unexpected|internal|id token|loopback/i

/** What to tell about a provider sign-in that failed before the backend was asked. */
export function mapSignInError(error: unknown, provider: string): MappedSignInError {
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : 'Unknown error occurred'
  const known = KNOWN.find(([pattern]) => pattern.test(message))
  if (known !== undefined) return { category: known[1], userMessage: known[2]() }
  const reason = cleanMessage(message)
  const userMessage = GENERIC.test(reason)
    ? texts.providerFailed({ provider })
    : texts.providerFailedBecause({ provider, reason })
  return { category: 'UNKNOWN', userMessage }
}

/** Without the class of the error before the text, and the code behind it. */
function cleanMessage(message: string): string {
  return message
    .replace(/^(\w*Error|\w+): */, '')
    .replace(/ *\([\w/-]+\)\.?$/, '')
    .trim()
}
