/*
 * Drops, pastes and chooses files in the running application and follows them until they are
 * attached or refused. The files are real ones on disk, and the backend is told beforehand to
 * refuse or delay certain requests, which opens the moments in which the tests interfere. Results
 * are read on both sides: in the page from cards, alerts, notices and dialogs, and in the backend
 * from its recorded calls and stored notes. A rule therefore has to be set before the drop that it
 * is meant for, and a count of calls has to be taken before the step that adds to it.
 */
import { execFileSync } from 'node:child_process'
import { rm, utimes, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { signInByCode } from '../lib/account-menu'
import { ACCOUNT, expect, test } from '../lib/test'
import { addNote, button, editor, memos, openNewNote, pastePicture, readNote } from '../note/note-page'
import { explosiveSvg, picture } from './documents'
import { addNoteWithFiles, card, dragFiles, dropFiles, openNote, strip, writeFiles } from './files'

const notePage = (page: Page) => page.locator('[data-slot="note-page"]')
const failure = (page: Page, text: string) => strip(page).getByRole('alert').filter({ hasText: text })

test('dropped files reach the note, a failed attach is retried without a second upload, and leaving asks', async ({
  app,
  backend,
}) => {
  const { page } = app
  // The paths come back in the order of the names. The empty defaults only satisfy the type
  // checker.
  const [clip = '', tool = '', minutes = '', late = '', large = '', bomb = ''] = await writeFiles(app, {
    'clip.mp4': 'video',
    'tool.zip': 'archive',
    'minutes.txt': 'The gates close by themselves',
    'late.txt': 'Later',
    'large.txt': 'x'.repeat(5_000_000),
    'bomb.svg': explosiveSvg(),
  })
  await addNote(backend, ACCOUNT, 'n', ['Begun'])
  // `large.txt` alone is as big as the whole limit of 5,000,000 bytes.
  await backend.control({ do: 'state', account: ACCOUNT, set: { path: 'storageLimit', value: 5_000_000 } })
  await openNote(app, 'n')

  const drag = await dragFiles(notePage(page), [clip])
  // A drag with nothing but a video is refused while it still hovers, before the drop.
  await page.getByText('These files cannot be dropped here').waitFor()
  await drag.drop()

  // One attach request is refused: `minutes.txt`, dropped before `tool.zip`, fails and needs the
  // retry, while the archive goes through.
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/note/attachment/add', status: 503 })
  await dropFiles(notePage(page), [clip, bomb, large, minutes, tool])
  await failure(page, 'Videos cannot be attached').waitFor()
  await failure(page, 'Files like “bomb.svg” cannot be attached').waitFor()
  await failure(page, 'large.txt').waitFor()
  await failure(page, 'minutes.txt').locator('..').getByRole('button', { name: 'Retry' }).click()
  for (const name of ['minutes.txt', 'tool.zip']) await card(page, name).waitFor()
  // Two uploads for five dropped files: the video, the picture and the large file were turned away
  // before any upload, and the retry of `minutes.txt` used the file that was already uploaded.
  expect((await backend.calls('/file/upload')).map(({ files }) => files?.[0]?.name)).toEqual([
    'minutes.txt',
    'tool.zip',
  ])

  // A minute is far longer than the steps below take, so the upload is surely unfinished when the
  // user leaves.
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', delayMs: 60_000 })
  await dropFiles(notePage(page), [late])
  await strip(page).getByRole('progressbar', { name: 'late.txt' }).waitFor()
  await button(page, 'Notes').click()
  await button(page.getByRole('alertdialog', { name: 'Uploads are unfinished' }), 'Cancel uploads').click()
  await page.waitForURL(({ pathname }) => pathname === '/boards')
})

test('a picture that is pasted into a memo becomes an attachment of its note', async ({ app, backend }) => {
  const { page } = app
  await addNote(backend, ACCOUNT, 'n', ['Begun'])
  await openNote(app, 'n')
  await memos(page).first().press('Enter')
  // The paste goes to whatever has the focus, so the editor must have it first.
  await editor(page).and(page.locator(':focus')).waitFor()
  await pastePicture(page)
  await page.keyboard.type(' here')
  await strip(page).getByRole('button', { name: 'Image 1' }).waitFor()
  // "Begun" and " here" join without a trace of the picture, which has gone to the strip instead
  // of the text.
  await expect.poll(async () => (await readNote(backend, ACCOUNT, 'n'))?.memos[0]?.content).toBe('Begun here')
})

test('whoever attaches files further down in a note is told how it went', async ({ app, backend }) => {
  const { page } = app
  const [minutes = '', late = ''] = await writeFiles(app, { 'minutes.txt': 'The gates close', 'late.txt': 'Later' })
  // Sixty paragraphs make the note long enough to be scrolled away from its top.
  await addNote(backend, ACCOUNT, 'n', ['The gates close by themselves.\n\n'.repeat(60)])
  await openNote(app, 'n')
  // The wheel turns what lies under the pointer, so the pointer has to be over the note.
  await notePage(page).hover()
  await page.mouse.wheel(0, 1000)
  const notices = (text: string) => page.locator('[data-slot=toast]', { hasText: text })
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/note/attachment/add', status: 503 })
  await dropFiles(notePage(page), [late])
  await notices('late.txt').waitFor()
  await dropFiles(notePage(page), [minutes])
  await notices('Attached “minutes.txt”').waitFor()
  await card(page, 'minutes.txt').waitFor()
  // Leaves time for a wrong second notice to appear. The success of `minutes.txt` must not
  // announce the earlier failure of `late.txt` again.
  await page.waitForTimeout(500)
  expect(await notices('late.txt').count()).toBe(1)
})

test('files that change, disappear or are still waiting when the application ends are named', async ({
  app,
  backend,
}) => {
  const { page } = app
  const names = { 'slow.txt': 'Slow', 'changed.txt': 'First', 'gone.txt': 'Gone', 'Plans/gate.txt': 'Gate' }
  const [slow = '', changed = '', gone = '', inFolder = ''] = await writeFiles(app, names)
  await addNote(backend, ACCOUNT, 'n', ['Begun'])
  await openNote(app, 'n')
  // The parent of `Plans/gate.txt` is the folder itself, which is dropped in place of the file.
  await dropFiles(notePage(page), [path.dirname(inFolder)])
  await failure(page, '“Plans” is a folder').waitFor()

  // The delayed upload of `slow.txt` keeps the two files behind it waiting for 3 s. In that time
  // they are changed and deleted on disk.
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', delayMs: 3000 })
  await dropFiles(notePage(page), [slow, changed, gone])
  // The last of the three has its progress bar, so the page has taken in the whole drop before the
  // files are touched.
  await strip(page).getByRole('progressbar', { name: 'gone.txt' }).waitFor()
  await writeFile(changed, 'Second version')
  // The browser compares whole seconds.
  await utimes(changed, new Date(), new Date(Date.now() + 5000))
  await rm(gone)
  for (const name of ['changed.txt', 'gone.txt']) await failure(page, `“${name}” was changed or deleted`).waitFor()
  // The failures of its neighbours do not stop the file that was already on its way.
  await card(page, 'slow.txt').waitFor()

  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', delayMs: 60_000 })
  const uploads = (await backend.calls('/file/upload')).length
  await dropFiles(notePage(page), [changed])
  // The upload must have reached the backend, where it hangs, before the application is killed.
  await expect.poll(async () => (await backend.calls('/file/upload')).length).toBe(uploads + 1)
  const unread = await app.restart({ kill: true })
  const notice = 'Not attached before the app closed: changed.txt'
  await unread.page.getByText(notice).waitFor()
  // The notice was seen but not answered, so it must outlast a second kill as well.
  const next = await unread.restart({ kill: true })
  await next.page.getByText(notice).waitFor()
  const choosing = next.page.waitForEvent('filechooser')
  await button(next.page, 'Choose again').click()
  // Counted before the file is chosen, so that the one further request can only come from this
  // choice.
  const attached = (await backend.calls('/note/attachment/add')).length
  await (await choosing).setFiles(changed)
  await expect.poll(async () => (await backend.calls('/note/attachment/add')).length).toBe(attached + 1)
  await openNote(next, 'n')
  await card(next.page, 'changed.txt').waitFor()
})

test('files that are on their way when the session ends are attached after the next sign-in', async ({
  launch,
  backend,
}) => {
  const ida = 'ida@reading-room.example'
  // Starts without an account, because the test itself signs in, twice.
  const app = await launch({ account: null })
  const { page } = app
  const files = await writeFiles(app, { 'plan.txt': 'Three rooms', 'gate.txt': 'One gate' })
  await signInByCode(page, ida)
  await openNewNote(page)
  await page.keyboard.type('For the council')
  await backend.control({ do: 'rule', account: ida, path: '/file/upload', delayMs: 60_000 })
  await dropFiles(notePage(page), files)
  // The first upload is now hanging in the backend, so the session ends in the middle of the work.
  await expect.poll(async () => (await backend.calls('/file/upload')).length).toBe(1)
  // The session is revoked before the socket is closed. In the other order the application could
  // connect again with a session that is still good.
  await backend.control({ do: 'auth', account: ida, revoke: true })
  await backend.control({ do: 'sockets', account: ida, kind: 'sync', close: 4401 })
  await page.getByLabel('E-mail address').waitFor()
  await signInByCode(page, ida)
  for (const name of ['plan.txt', 'gate.txt']) await card(page, name).waitFor()
  // The application kept running throughout, so the notice about a closed app would be wrong here.
  expect(await page.getByText('Not attached before the app closed').count()).toBe(0)
})

test('files that were to become a note when the application ended are named, too', async ({ app, backend }) => {
  const files = await writeFiles(app, { 'plan.txt': 'Three rooms', 'gate.txt': 'One gate' })
  await app.navigate('/boards')
  // `skip: 1` lets the first upload through and holds up the second.
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', skip: 1, delayMs: 60_000 })
  await dropFiles(app.page.locator('[data-content-window-kind="note"]', { hasText: 'Interview' }).last(), files)
  await expect.poll(async () => (await backend.calls('/file/upload')).length).toBe(2)
  const { page } = await app.restart({ kill: true })
  // Both files are named although one upload had gone through, since the note that should hold
  // them was not made.
  await page.getByText('Not attached before the app closed: plan.txt, gate.txt').waitFor()
  const choosing = page.waitForEvent('filechooser')
  await button(page, 'Choose again').click()
  await (await choosing).setFiles(files)
  await page.getByRole('dialog', { name: 'New note from files' }).getByText('Note created').waitFor()
})

test('attachments are selected and deleted by pointer and by keyboard', async ({ app, backend }) => {
  const { page } = app
  await addNoteWithFiles(backend, ACCOUNT, 'n', {
    'a.txt': 'a',
    'b.txt': 'b',
    'c.txt': 'c',
    'd.txt': 'd',
    'e.svg': picture('teal'),
  })
  await openNote(app, 'n')
  const confirm = (title: string) => button(page.getByRole('dialog', { name: title }), 'Delete')

  await card(page, 'a.txt').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await confirm('Delete this attachment?').click()
  // One of the five attachments is gone, which leaves four.
  await button(page, 'Show all (4)').click()

  await button(page.getByRole('dialog'), 'b.txt').hover()
  // The button is held until the selection appears. A release before that would count as an
  // ordinary click.
  await page.mouse.down()
  await page.getByText('1 selected').waitFor()
  await page.mouse.up()
  // The fifth file, `e.svg`, goes by the name "Image 1" here.
  await button(page, 'Select Image 1').click()
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/note/attachment/delete', status: 503 })
  await button(page.getByRole('dialog', { name: '2 selected' }), 'Delete').click()
  // The first deletion fails, and the question comes back.
  await confirm('Delete 2 attachments?').click()
  // Makes sure that the refused request has been answered. Otherwise the second confirmation could
  // hit the dialog of the first.
  await expect.poll(async () => (await backend.calls('/note/attachment/delete')).at(-1)?.status).toBe(503)
  // Being in the document is enough, because the question may lie over the selection. The count
  // shows that the failure did not clear it.
  await page.getByText('2 selected').waitFor({ state: 'attached' })
  await confirm('Delete 2 attachments?').click()
  await page.locator('[data-attachment-id="b.txt"]').waitFor({ state: 'detached' })

  await button(page, 'Select').press('Enter')
  // Besides choosing everything, this checks that the focus moved to "Select all" by itself, as a
  // keyboard user needs.
  await button(page, 'Select all').and(page.locator(':focus')).press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  // Five attachments less one and less two leaves the two that are deleted here.
  await confirm('Delete 2 attachments?').press('Enter')
  await page.getByText('No attachments').waitFor()
  // The page could look empty while the backend still keeps something, so its stored list is read
  // too.
  expect(await backend.control({ do: 'state', account: ACCOUNT, get: 'notes.n.attachments' })).toEqual([])
})

test('audio dropped on the boards becomes notes: with transcripts, or with the file where it cannot be read', async ({
  app,
  backend,
}) => {
  const { page } = app
  await backend.control({ do: 'hear', text: 'The wheel turns.' })
  // The empty files just reserve paths for the sounds made below, while the text in `Noise.aiff`
  // stays and cannot be decoded as audio.
  const [wave = '', mp3 = '', noise = ''] = await writeFiles(app, {
    'Gate.wav': '',
    'Wheel.mp3': '',
    'Noise.aiff': 'not to be read here',
  })
  const tone = ['-v', 'error', '-y', '-f', 'lavfi', '-i', 'sine=duration=2:sample_rate=22050']
  // The core declines an MP3 without a gapless header.
  execFileSync('ffmpeg', [...tone, wave, '-write_xing', '0', mp3])
  await app.navigate('/boards')
  await page.getByText('Interview with the lock keeper').first().waitFor()

  await dropFiles(page.locator('[data-content-window-kind="note"]', { hasText: 'Interview' }).last(), [
    wave,
    mp3,
    noise,
  ])
  const dialog = page.getByRole('dialog', { name: 'New note from files' })
  await dialog.getByText('Notes created: 3').waitFor()
  await button(dialog, 'Done').click()
  // The two readable sounds arrive converted to M4A, and the unreadable one under its own name.
  expect((await backend.calls('/file/upload')).map(({ files }) => files?.[0]?.name)).toEqual([
    'audio.m4a',
    'Wheel.m4a',
    'Noise.aiff',
  ])

  // The note is named after its file without the ending, and opening its recording shows the text
  // that the backend was told to hear.
  await page.locator('[data-content-window-id]').getByText('Wheel', { exact: true }).first().click()
  await strip(page).locator('[data-slot="note-record-card"]').click()
  await page.locator('[data-page-layer]').getByText('The wheel turns.').first().waitFor()
})

test('audio that found no room to be converted is tried again once there is some', async ({ app }) => {
  const { page } = app
  const [plan = '', mp3 = ''] = await writeFiles(app, { 'plan.txt': 'Three rooms', 'Gate.mp3': '' })
  // The core leaves an MP3 without a gapless header to the page.
  execFileSync('ffmpeg', ['-v', 'error', '-y', '-f', 'lavfi', '-i', 'sine=duration=1', '-write_xing', '0', mp3])
  await app.navigate('/boards')
  // A file in the place of the folder keeps the converter from writing.
  await page.evaluate(async () => {
    const store = await navigator.storage.getDirectory()
    await store.getFileHandle('audio-import', { create: true })
  })
  await dropFiles(page.locator('[data-content-window-kind="note"]', { hasText: 'Interview' }).last(), [plan, mp3])
  const dialog = page.getByRole('dialog', { name: 'New note from files' })
  await dialog.getByText('There is no room on this device to convert the audio').waitFor()
  // `Gate.mp3` was dropped second but is listed first, so the file that needs attention stands at
  // the top.
  expect(await dialog.getByRole('listitem').first().textContent()).toContain('Gate.mp3')

  // With the obstacle gone, the retry must succeed with the files of the first drop, as nothing is
  // dropped again.
  await page.evaluate(async () => (await navigator.storage.getDirectory()).removeEntry('audio-import'))
  await button(dialog, 'Retry').click()
  await dialog.getByText('Note created').waitFor()
})

test('files that are dropped where or when nothing takes them are refused in words', async ({ app, backend }) => {
  const { page } = app
  const [plan = '', gate = ''] = await writeFiles(app, { 'plan.txt': 'Three rooms', 'gate.txt': 'One gate' })
  await app.navigate('/boards')
  const list = page.locator('[data-content-window-kind="note"]', { hasText: 'Interview' }).last()
  await list.waitFor()
  await dropFiles(page.getByText('Roof garden', { exact: true }).first(), [plan])
  await page.getByText('These files cannot be dropped here').waitFor()

  // Keeps the first import running for 3 s, so that the second drop falls into it.
  await backend.control({ do: 'rule', account: ACCOUNT, path: '/file/upload', delayMs: 3000 })
  await dropFiles(list, [plan])
  await page.getByRole('dialog', { name: 'New note from files' }).waitFor()
  await dropFiles(list, [gate])
  await page.getByText('These files were not added').waitFor()
  await page.getByText('Note created').waitFor()
  // The same file that was refused during the import is accepted after it, so the refusal was
  // about the moment and not the file.
  await dropFiles(list, [gate])
  await page.getByRole('dialog', { name: 'New note from files' }).getByText('gate.txt').waitFor()
})
