import { expect, test } from '../lib/test'
import { button } from '../note/note-page'
import { openSettings } from './voice-user'

test('memory stays off, a scanned code connects a channel, and usage keeps its rows while it pages', async ({
  app,
  backend,
}) => {
  const page = await openSettings(app, 'Memory')
  const dialog = page.getByRole('dialog')
  const memories = page.getByRole('list', { name: 'Memories' }).getByRole('listitem')
  await page.getByRole('searchbox', { name: 'Search memories' }).fill('ＳＨＯＲＴ')
  await expect.poll(() => memories.allTextContents()).toEqual(['Prefers short answers, with the sources at the end.'])
  await button(page.getByRole('listitem'), 'More actions').click()
  await page.getByRole('menuitem', { name: 'Edit memory' }).click()
  await dialog.getByRole('textbox').fill('Prefers short answers.')
  await button(dialog, 'Save').click()
  await dialog.waitFor({ state: 'detached' })
  await expect.poll(() => memories.allTextContents()).toEqual(['Prefers short answers.'])
  await backend.control({ do: 'rule', path: '/agent/memory/delete', delayMs: 60_000 })
  await button(page.getByRole('listitem'), 'More actions').click()
  await page.getByRole('menuitem', { name: 'Delete memory' }).click()
  await button(dialog, 'Delete memory').click()
  await expect.poll(() => memories.count()).toBe(0)
  await page.getByRole('switch', { name: 'Use memory' }).click()
  await expect.poll(() => backend.control({ do: 'state', account: 'ida', get: 'settings.memory_switch' })).toBe('0')

  await button(page, 'Channels').click()
  await button(page, 'Connect').click()
  await page.getByTestId('channel-qr-scan-hint').waitFor()
  await dialog.getByRole('img', { name: 'Connect WeChat' }).waitFor()
  await backend.control({ do: 'bind', status: 'expired' })
  await button(dialog, 'New code').click()
  await dialog.getByText('The code has expired').waitFor({ state: 'detached' })
  await dialog.getByRole('img', { name: 'Connect WeChat' }).waitFor()
  await backend.control({ do: 'bind', status: 'confirmed' })
  await dialog.waitFor({ state: 'detached' })
  await expect.poll(() => button(page, 'Disconnect').count()).toBe(2)
  await expect.poll(() => page.getByText('Chat app connected').count()).toBe(1)

  await button(page, 'Usage').click()
  const rows = page.locator('tbody tr')
  await rows.filter({ hasText: '+1,000' }).waitFor()
  await backend.control({ do: 'rule', path: '/usage/detail', delayMs: 1000 })
  const first = await rows.first().textContent()
  await button(page, 'Next page').click()
  await page.locator('table[aria-busy="true"]').waitFor()
  expect(await rows.first().textContent()).toBe(first)
  await expect.poll(() => rows.first().textContent()).not.toBe(first)
  await page.getByRole('radio', { name: 'Dictation' }).check()
  await expect
    .poll(async () => new Set(await rows.locator('td:nth-child(2)').allTextContents()))
    .toEqual(new Set(['Dictation']))

  // A user's own server gives no credits.
  const appConfigs = [{ id: 1, name: 'credits', value: '0' }]
  await backend.control({ do: 'rule', path: '/app/config', times: 0, patch: { appConfigs } })
  const again = await openSettings(await app.restart(), 'Memory')
  await again.getByRole('switch', { name: 'Use memory', checked: false }).waitFor()
  await button(again, 'Usage').click()
  await again.getByRole('cell', { name: 'Interview with the last lock keeper' }).first().waitFor()
  await expect.poll(() => again.getByRole('columnheader').allTextContents()).toEqual(['Time', 'Used for', 'Source'])
})
