import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import { onTestFinished } from 'vitest'
import { openDesktop } from '../lib/desktop'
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

test('says so when no browser opens for a provider', async ({ launch }) => {
  const desktop = await openDesktop()
  onTestFinished(desktop.close)
  await writeFile(path.join(desktop.folder, 'xdg-open'), '#!/bin/sh\nexit 3\n', { mode: 0o755 })
  // With a control socket the request to open would only be recorded.
  const env = { DISPLAY: desktop.env.DISPLAY, PATH: `${desktop.folder}:${process.env.PATH}`, HOST_CONTROL: '' }
  const { page } = await launch({ account: null, env })
  await page.getByRole('button', { name: 'Continue with Google' }).click()
  await page.getByText('The browser could not be opened.').first().waitFor()
})
