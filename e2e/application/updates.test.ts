import { exitOf, spawnApplication } from '../lib/application'
import { expect, test } from '../lib/test'
import { answerPrompt, openLeavingPage } from '../windows/leaving-page'

const FEED_PATH = '/desktop/stable/darwin/arm64/RELEASES.json'

const FEED = {
  currentRelease: '1.4.0',
  releases: [
    {
      version: '1.4.0',
      updateTo: {
        version: '1.4.0',
        name: '1.4.0',
        url: 'https://a.example',
        notes: '',
        pub_date: '2026-01-01T00:00:00Z',
      },
    },
  ],
}

test('a packaged run offers what the feed holds, and goes on when the install fails', async ({ launch, backend }) => {
  await backend.control({ do: 'rule', path: FEED_PATH, times: 0, body: FEED })
  const env = { HOST_PACKAGED: '1', HOST_UPDATE_FEED: new URL(FEED_PATH, backend.apiUrl).href }
  const app = await launch({ env })
  const { page } = app
  const prompt = page.getByRole('region', { name: 'Update ready' })
  await prompt.getByText('Version 1.4.0 is ready to install.').waitFor()
  const [settings] = await Promise.all([
    app.findPage('/settings'),
    page.evaluate(() => window.__TESSALOOM__.windows.open({ route: '/settings' })),
  ])
  // The window may still be loading, and the install waits for its answer.
  await prompt.getByRole('button', { name: 'Restart and update' }).click()
  await app.nextCall('autoUpdater.quitAndInstall')
  await app.control({ command: 'trigger', target: 'autoUpdater', event: 'error', args: ['The volume is read-only'] })
  // The settings window that was open shows why.
  await settings.getByText('The update failed. This version keeps working. (The volume is read-only)').waitFor()
  // It is still the one instance that later launches give way to.
  const secondLaunch = spawnApplication({ ...env, XDG_CONFIG_HOME: app.configFolder })
  expect(await exitOf(secondLaunch)).toBe(0)
})

test('an update that a page refuses changes nothing, and voice input survives a failed one', async ({ launch }) => {
  const app = await launch({ voice: 'on' })
  const overlay = await app.findPage('/voice-input-hud')
  const page = await openLeavingPage(app.page)
  await page.getByLabel('Draft').fill('a draft')
  await app.control({ command: 'trigger', target: 'autoUpdater', event: 'update-downloaded', args: ['', '1.4.0'] })
  const install = () => page.evaluate(() => window.__TESSALOOM__.updater.install())

  const [refused] = await Promise.all([install(), answerPrompt(page, 'Stay')])
  expect(refused).toMatchObject({ error: { code: 'OPERATION_CANCELLED' } })
  expect(overlay.isClosed()).toBe(false)

  // An unpackaged run cannot be replaced, so this fails once everything has stopped.
  await Promise.all([install(), overlay.waitForEvent('close'), answerPrompt(page, 'Discard draft')])
  await app.findPage('/voice-input-hud')
})
