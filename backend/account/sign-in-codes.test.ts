import { beforeEach, expect, test, vi } from 'vitest'
import { API_CODE } from '#shared/backend-api/codes'
import { createSignInCodes, type SignInCodes } from './sign-in-codes'

const MINUTE_MS = 60_000

let lines: string[]
let codes: SignInCodes

beforeEach(() => {
  vi.useFakeTimers()
  lines = []
  codes = createSignInCodes({ isKnown: (account) => account === 'ida', print: (line) => lines.push(line) })
  return () => vi.useRealTimers()
})

/** Returns the digits that the terminal shows. */
function issue(account: string): string {
  codes.issue(account)
  return lines.findLast((line) => line.includes(account))?.match(/is (\d{6})\./)?.[1] ?? ''
}

const wrong = (code: string) => (code === '000000' ? '000001' : '000000')

function outcomeOf(account: string, code: string): number {
  try {
    codes.redeem(account, code)
    return 0
  } catch (error) {
    return (error as { code: number }).code
  }
}

test('a code opens its own account, once', () => {
  const [ida, bo] = [issue('ida'), issue('bo')]
  expect([outcomeOf('ida', bo === ida ? '' : bo), outcomeOf('ida', ida)]).toEqual([API_CODE.signInCodeWrong, 0])
  expect([outcomeOf('ida', ida), outcomeOf('eve', '')]).toEqual([API_CODE.signInCodeWrong, API_CODE.signInCodeWrong])
  // Only a new address is called one, so that a mistyped one is not taken for lost notes.
  expect(lines.map((line) => line.includes('new account'))).toEqual([false, false, true])
})

test.each([
  { end: 'ten minutes', pass: () => vi.advanceTimersByTime(10 * MINUTE_MS) },
  { end: 'five wrong tries', pass: (code: string) => [1, 2, 3, 4, 5].map(() => outcomeOf('ida', wrong(code))) },
  { end: 'a newer code', pass: () => vi.advanceTimersByTime(MINUTE_MS) && issue('ida') },
])('a code ends with $end', ({ pass }) => {
  const code = issue('ida')
  pass(code)
  expect(outcomeOf('ida', code)).toBe(API_CODE.signInCodeWrong)
})

test('whoever guesses gets five tries a minute, and keeps nobody from signing in', () => {
  const code = issue('ida')
  for (let time = 0; time < 5; time += 1) outcomeOf('ida', wrong(code))
  expect(() => codes.issue('ida')).toThrow(expect.objectContaining({ code: API_CODE.tooManyRequests }))
  vi.advanceTimersByTime(MINUTE_MS)
  expect(outcomeOf('ida', issue('ida'))).toBe(0)
})

test('asking again and again fills neither the terminal nor the memory', () => {
  for (let time = 0; time < 9; time += 1) codes.issue('ida\u001b[2J')
  expect(lines).toEqual([expect.stringContaining('ida?[2J '), expect.anything()])
  const ask = () => {
    for (let index = 0; index < 30; index += 1) codes.issue(`stranger${index}`)
  }
  expect(ask).toThrow(expect.objectContaining({ code: API_CODE.tooManyRequests }))
  expect(outcomeOf('ida', issue('ida'))).toBe(0)
})
