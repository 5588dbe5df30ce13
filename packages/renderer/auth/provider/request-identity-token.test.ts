import { expect, test } from 'vitest'
import { createDeferred } from '#shared/async/deferred'
import type { ProviderRequest } from './identity-service'
import { mapSignInError } from './map-sign-in-error'
import { requestIdentityToken } from './request-identity-token'

function openService() {
  const popups: { request: ProviderRequest; answer: ReturnType<typeof createDeferred<string | null>> }[] = []
  return {
    popups,
    signInWithPopup(request: ProviderRequest) {
      const answer = createDeferred<string | null>()
      popups.push({ request, answer })
      return answer.promise
    },
  }
}

test('in a browser the same provider joins the open popup, and another one is refused until it closes', async () => {
  const service = openService()
  const first = requestIdentityToken('microsoft', service)
  const second = requestIdentityToken('microsoft', service)
  await expect(requestIdentityToken('google', service)).rejects.toThrow('in progress')
  service.popups[0]?.answer.resolve('proof')
  expect([await first, await second, service.popups.length]).toEqual(['proof', 'proof', 1])
  const next = requestIdentityToken('google', service)
  service.popups[1]?.answer.resolve(null)
  await expect(next).rejects.toThrow('Failed to get ID Token for google.com')
})

test.each([
  [new Error('Sign-in timed out'), 'TIMEOUT', 'Signing in with the browser took too long. Try again.'],
  [
    'Error: This account is disabled (auth/user-disabled).',
    'UNKNOWN',
    'Apple sign-in failed: This account is disabled',
  ],
  [{ status: 'odd' }, 'UNKNOWN', 'Apple sign-in failed. Please try again or contact support.'],
])('%s is told as a %s failure', (error, category, userMessage) => {
  expect(mapSignInError(error, 'Apple')).toEqual({ category, userMessage })
})
