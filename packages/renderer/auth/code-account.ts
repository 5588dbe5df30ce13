import type { CodeAccountParams, CodeAccountType } from './auth-repo'

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/
const PHONE = /^\+?\d{6,15}$/

/** An account that a one-time code can be sent to. */
export interface LoginAccount {
  readonly type: CodeAccountType
  /** The address or number, as it is shown back. */
  readonly account: string
  /** What signing in needs beside the code. */
  readonly params: CodeAccountParams
}

/** Returns null unless the text is a complete address or number. An input method can type full-width characters. */
export function parseLoginAccount(text: string, isPhoneEnabled: boolean): LoginAccount | null {
  const plain = text.normalize('NFKC')
  const email = plain.trim()
  if (EMAIL.test(email)) return { type: 'email', account: email, params: { email } }
  const phone = plain.replace(/[\s()-]/g, '')
  return isPhoneEnabled && PHONE.test(phone) ? { type: 'phone', account: phone, params: { phone } } : null
}
