import { randomInt, timingSafeEqual } from 'node:crypto'
import { API_CODE } from '#shared/backend-api/codes'
import { ApiRefusal } from '../http/refusals'

interface SignInCodesOptions {
  /** Whether the account has been used before. */
  isKnown(account: string): boolean
  /** Shows a line where only the machine's user sees it. */
  print(line: string): void
}

interface PendingCode {
  readonly code: string
  readonly issuedAt: number
  triesLeft: number
}

export const CODE_LENGTH = 6
/** Until then the same code is asked for again. */
export const NEXT_CODE_MS = 60_000
const LIFETIME_MS = 10 * 60_000
const TRIES_PER_CODE = 5
/** Strangers can ask for codes, too. */
const MAX_PENDING = 20

export type SignInCodes = ReturnType<typeof createSignInCodes>

/** Codes that appear in the terminal, for a server whose users sit at its machine. Each is good for one sign-in. */
export function createSignInCodes({ isKnown, print }: SignInCodesOptions) {
  const pending = new Map<string, PendingCode>()

  return {
    issue(account: string): void {
      const now = Date.now()
      for (const [name, { issuedAt }] of pending) if (now - issuedAt >= LIFETIME_MS) pending.delete(name)
      const last = pending.get(account)
      if (last !== undefined && now - last.issuedAt < NEXT_CODE_MS) {
        if (last.triesLeft === 0) throw new ApiRefusal(API_CODE.tooManyRequests)
        return
      }
      const isStranger = last === undefined && !isKnown(account)
      if (isStranger && pending.size >= MAX_PENDING) throw new ApiRefusal(API_CODE.tooManyRequests)
      const code = String(randomInt(10 ** CODE_LENGTH)).padStart(CODE_LENGTH, '0')
      pending.set(account, { code, issuedAt: now, triesLeft: TRIES_PER_CODE })
      // The terminal may still show how much of the speech model is here, in a line without an end.
      print(`\nThe sign-in code for ${printable(account)} is ${code}.`)
      if (!isKnown(account)) print('Nobody has signed in that way here yet: the code opens a new account.')
    },

    /** Throws unless it is the account's code. */
    redeem(account: string, code: string): void {
      const expected = pending.get(account)
      if (expected === undefined || expected.triesLeft === 0 || Date.now() - expected.issuedAt >= LIFETIME_MS) {
        throw new ApiRefusal(API_CODE.signInCodeWrong)
      }
      if (!isSameText(code, expected.code)) {
        expected.triesLeft -= 1
        throw new ApiRefusal(API_CODE.signInCodeWrong)
      }
      pending.delete(account)
    },
  }
}

/** Names come from whoever asks, and must not steer the terminal. */
function printable(name: string): string {
  return name.replace(/[^\p{L}\p{N}\p{P}\p{S}]/gu, '?').slice(0, 100)
}

/** Takes the same time for any text of that length, so that nobody finds a secret letter by letter. */
export function isSameText(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)]
  return left.length === right.length && timingSafeEqual(left, right)
}
