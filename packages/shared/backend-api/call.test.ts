/*
 * Checks that `callUrl` drops the base URL's trailing slashes, escapes path and query values, and
 * omits an undefined query value.
 */
import { expect, test } from 'vitest'
import { sendLoginCode } from './auth'
import { callUrl } from './call'

test('a call fills its path and leaves out what it was not given', () => {
  const url = callUrl('https://host.test/api//', sendLoginCode, {
    params: { type: 'e/mail' },
    query: { account: 'a+b@c.test', captchaToken: undefined },
  })
  expect(url).toBe('https://host.test/api/auth/loginCode/e%2Fmail?account=a%2Bb%40c.test')
})
