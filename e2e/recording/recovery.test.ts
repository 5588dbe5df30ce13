import { stat } from 'node:fs/promises'
import path from 'node:path'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { chooseFromAccountMenu } from '../lib/account-menu'
import { expect } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import { openSettings } from '../settings/voice-user'
import { capsule, listRecordings, press, recordOn, startFromSidebar, waitForNote } from './recording-screen'
import { test } from './room-test'

const FINISH = '/note/record/finish'
const WAV_HEADER_BYTES = 44

test('a recording left behind can be heard, exported, made into one note, and discarded', async ({
  launch,
  room,
  backend,
  expectedFaults,
}) => {
  expectedFaults.push(/503/)
  const interrupted = await launch({ env: room.env })
  await startFromSidebar(interrupted.page)
  await interrupted.page.getByRole('textbox', { name: 'Title' }).fill('At the gates')
  await recordOn(interrupted.page)
  const app = await interrupted.restart({ kill: true })

  const page = await openSettings(app, 'Recording')
  const row = page.getByRole('listitem').filter({ hasText: 'At the gates' })
  const choose = async (item: string) => {
    await row.getByRole('button', { name: 'More options' }).click()
    await page.getByRole('menuitem', { name: item }).click()
  }
  await row.getByRole('button', { name: 'Listen' }).click()
  await row.getByRole('button', { name: 'Play', exact: true }).click()
  await row.getByText('00:01', { exact: true }).waitFor()

  await choose('Export audio')
  const { number } = await app.nextCall('dialog.showSaveDialog')
  const filePath = path.join(app.configFolder, 'gates.wav')
  await app.control({ command: 'answer', number, answer: { filePath } })
  const [folder = ''] = await listRecordings(app)
  const pcmFile = path.join(folder, 'pcm.bin')
  const wavBytes = (await stat(pcmFile)).size - PCM_HEADER_BYTES + WAV_HEADER_BYTES
  await expect.poll(async () => (await stat(filePath).catch(() => null))?.size).toBe(wavBytes)

  await backend.control({ do: 'rule', path: FINISH, status: 503 })
  await choose('Restore as note')
  await page.getByRole('alert').waitFor()
  await page.getByRole('button', { name: 'Retry' }).click()
  const noteId = await waitForNote(app.page)
  await choose('Restore as note')
  await expect.poll(() => backend.calls(FINISH)).toHaveLength(3)
  const bodies = (await backend.calls(FINISH)).map((call) => (call as { body: { noteId: string } }).body.noteId)
  expect(new Set(bodies)).toEqual(new Set([noteId]))

  await row.getByRole('button', { name: 'Continue' }).click()
  await capsule(app.page).getByText('Interrupted').waitFor()
  // A start leads back to it: from another page, and then from its own.
  await app.navigate('/boards')
  for (const text of ['Oak beam', 'Iron hinge']) {
    await startFromSidebar(app.page)
    await app.page.keyboard.type(text, { delay: 50 })
    await app.page.getByRole('textbox', { name: 'Memo text' }).getByText(text, { exact: true }).waitFor()
  }
  await press(app.page, 'Resume')
  await row.waitFor({ state: 'detached' })
  // At once it would be a double click on "Resume", which was there.
  await app.page.waitForTimeout(500)
  await press(app.page, 'Pause')
  await choose('Discard recording')
  await page.getByRole('dialog').getByRole('button', { name: 'Discard recording' }).click()
  await page.getByText('Interrupted recordings').waitFor()
  await expect.poll(() => stat(pcmFile).catch(() => null)).toBeNull()

  await capsule(app.page).getByRole('button', { name: 'Start recording' }).waitFor()
  await app.navigate(`/recording?recordingId=${path.basename(folder)}`)
  const toast = app.page.getByText('That recording is no longer on this computer')
  await toast.waitFor()
  const bar = await capsule(app.page).boundingBox()
  // It stays clear of the bar's buttons.
  await expect.poll(async () => (await toast.boundingBox())?.y).toBeLessThan(bar?.y ?? 0)
})

test('in a browser, a recording that another tab has paused can become a note and be discarded', async ({
  backend,
  onTestFinished,
}) => {
  const browser = await openWebBrowser(backend)
  onTestFinished(browser.close)
  await startFromSidebar(browser.page)
  await recordOn(browser.page)

  const tab = await browser.openTab('/boards')
  const settings = tab.getByRole('dialog', { name: 'Settings' })
  async function choose(item: string): Promise<void> {
    await settings.getByRole('listitem').getByRole('button', { name: 'More options' }).click()
    await tab.getByRole('menuitem', { name: item }).click()
  }
  await chooseFromAccountMenu(tab, 'Settings')
  await settings.getByRole('button', { name: 'Recording' }).click()
  await settings.getByText('Interrupted recordings').waitFor()
  await press(browser.page, 'Pause')
  await choose('Restore as note')
  await settings.waitFor({ state: 'detached' })
  await waitForNote(tab)

  await chooseFromAccountMenu(tab, 'Settings')
  await settings.getByRole('button', { name: 'Recording' }).click()
  await choose('Discard recording')
  await tab.getByRole('button', { name: 'Discard recording' }).click()
  await settings.getByText('Interrupted recordings').waitFor()
  await capsule(browser.page).getByRole('button', { name: 'Start recording' }).waitFor()
  expect(browser.faults()).toEqual([])
})
