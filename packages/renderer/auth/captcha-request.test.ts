/*
 * Checks withCaptcha against a fake call that demands a token. Each test waits for the pending
 * request to appear, then plays the user by solving or cancelling it, and expects the store to be
 * empty afterwards.
 */
import { expect, test } from 'vitest'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { ApiBusinessError } from '#renderer/foundation/http/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { pendingCaptcha, withCaptcha } from './captcha-request'

/**
 * Plays the backend: without a token it refuses with the code that asks for a captcha, and with
 * one it returns the token in its text.
 */
const needsCaptcha = async (captchaToken?: string) => {
  if (captchaToken === undefined) throw new ApiBusinessError({ code: API_CODE.captchaRequired }, 'request')
  return `sent with ${captchaToken}`
}

/** Resolves when the page is about to ask its user. */
const question = () => new Promise<void>((resolve) => pendingCaptcha.subscribe(resolve))

test('shows a captcha only when the backend asks, once for all waiting calls', async () => {
  await expect(withCaptcha(async (captchaToken) => captchaToken)).resolves.toBeUndefined()
  // Subscribes before the calls start, so that the change of the store cannot be missed.
  const asked = question()
  // Both calls are refused on their first try and then wait for the same answer, so the single
  // solve below completes both.
  const calls = Promise.all([withCaptcha(needsCaptcha), withCaptcha(needsCaptcha)])
  await asked
  pendingCaptcha.get()?.solve('solved')
  expect(await calls).toEqual(['sent with solved', 'sent with solved'])
  expect(pendingCaptcha.get()).toBeNull()
})

test('a closed dialog ends the call like an abort', async () => {
  const asked = question()
  // The catch turns the rejection into a value at once, so it is already handled when the dialog
  // is cancelled.
  const outcome = withCaptcha(needsCaptcha).catch((error: unknown) => error)
  await asked
  pendingCaptcha.get()?.cancel()
  expect(isAbortError(await outcome)).toBe(true)
  expect(pendingCaptcha.get()).toBeNull()
})
