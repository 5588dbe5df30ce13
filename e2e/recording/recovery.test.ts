import { stat } from 'node:fs/promises'
import path from 'node:path'
import { PCM_HEADER_BYTES } from '#shared/recording-domain/storage/pcm-header'
import { chooseFromAccountMenu } from '../lib/account-menu'
import type { Backend } from '../lib/backend'
import { ACCOUNT, expect, type LaunchedApp, type LaunchOptions } from '../lib/test'
import { openWebBrowser } from '../lib/web-browser'
import { pastePicture } from '../note/note-page'
import { openSettings } from '../settings/voice-user'
import { capsule, listRecordings, press, recordOn, startFromSidebar, waitForNote } from './recording-screen'
import { test } from './room-test'
import type { SoundRoom } from './sound-room'

const FINISH = '/note/record/finish'
const WAV_HEADER_BYTES = 44

test('a recording left behind can be heard, exported, gone on with, and discarded', async ({ launch, room }) => {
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
  await page.getByRole('dialog').getByText('audio, memos, markers and attachments').waitFor()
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

const readNote = (backend: Backend, noteId: string) =>
  backend.control({ do: 'state', account: ACCOUNT, get: `notes.${noteId}` })

/** An application that was killed while it recorded a memo and a picture, and its settings about recordings. */
async function openAfterCrash(launch: (options: LaunchOptions) => Promise<LaunchedApp>, { env }: SoundRoom) {
  const crashed = await launch({ env })
  await startFromSidebar(crashed.page)
  await crashed.page.getByRole('textbox', { name: 'Title' }).fill('At the gates')
  await crashed.page.keyboard.press('Enter')
  await crashed.page.keyboard.type('Oak beam')
  await pastePicture(crashed.page)
  await recordOn(crashed.page)
  const app = await crashed.restart({ kill: true })
  const settings = await openSettings(app, 'Recording')
  const row = settings.getByRole('listitem').filter({ hasText: 'At the gates' })
  return {
    app,
    row,
    async restore() {
      await row.getByRole('button', { name: 'More options' }).click()
      await settings.getByRole('menuitem', { name: 'Restore as note' }).click()
    },
  }
}

test('a recording left behind becomes one note with all that it holds, from the settings and on its page', async ({
  launch,
  room,
  backend,
}) => {
  const { app, row, restore } = await openAfterCrash(launch, room)
  await restore()
  const noteId = await waitForNote(app.page)
  await app.page.getByText('Oak beam').waitFor()
  expect(await readNote(backend, noteId)).toMatchObject({
    title: 'At the gates',
    memos: [{ content: '' }, { content: 'Oak beam' }],
    attachments: [{ type: 'audio' }, { type: 'image' }],
  })

  await row.getByText('Backup', { exact: true }).waitFor()
  await app.navigate('/boards')
  await row.getByRole('button', { name: 'Restore as note' }).click()
  expect(await waitForNote(app.page)).toBe(noteId)
  expect(await backend.calls(FINISH)).toHaveLength(1)
})

test('a recording left behind that is refused says so on its page, and then its audio alone can become a note', async ({
  launch,
  room,
  backend,
}) => {
  const { app, restore } = await openAfterCrash(launch, room)
  await backend.control({ do: 'rule', path: FINISH, code: 77, times: 2 })
  await restore()
  await capsule(app.page).getByText('Upload stopped').waitFor()
  await restore()
  const note = await readNote(backend, await waitForNote(app.page))
  expect(note).toMatchObject({ title: '', memos: [{ content: '' }], attachments: [{ type: 'audio' }] })
})

test('in a browser, a recording that another tab has paused can be discarded, but only that tab finishes it', async ({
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
  await tab.getByRole('heading', { name: 'A recording is open in another window' }).waitFor()

  await chooseFromAccountMenu(tab, 'Settings')
  await settings.getByRole('button', { name: 'Recording' }).click()
  await choose('Discard recording')
  await tab.getByRole('button', { name: 'Discard recording' }).click()
  await settings.getByText('Interrupted recordings').waitFor()
  await capsule(browser.page).getByRole('button', { name: 'Start recording' }).waitFor()
  expect(browser.faults()).toEqual([])
})
