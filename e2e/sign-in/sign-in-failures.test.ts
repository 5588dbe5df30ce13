import { expect, test } from '../lib/test'

test('explains each failure on the way to signing in', async ({ launch, backend }) => {
  const { page } = await launch({ account: null })
  await backend.control({ do: 'rule', path: '/auth/loginCode/*', status: 502, raw: 'Bad gateway' })
  await page.getByLabel('E-mail address').fill('ida@reading-room.example')
  await page.getByRole('button', { name: 'Send code' }).click()
  await page.getByText('(HTTP 502)').first().waitFor()

  await page.getByRole('button', { name: 'Send code' }).click()
  await page.getByRole('heading', { name: 'Enter the code' }).waitFor()
  await page.keyboard.type('1234')
  await page.getByRole('alert').filter({ hasText: /code/i }).waitFor()
  expect(await page.getByRole('textbox').first().inputValue()).toBe('')

  await page.keyboard.type('0000')
  await page.waitForURL(({ pathname }) => pathname !== '/auth')
})

test('accepts replies that omit optional parts or add new ones', async ({ launch, backend }) => {
  const patch = { name: 'Ida Brandsen', bindings: [{ provider: 7 }], plan: 'new' }
  await backend.control({ do: 'rule', path: '/user/profile', patch, times: 0 })
  await backend.control({ do: 'rule', path: '/user/setting/list', body: { code: 0 }, times: 0 })
  const { page } = await launch()
  await page.getByText('Ida Brandsen').first().waitFor()
})
