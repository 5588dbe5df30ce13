/*
 * Sends and exports a problem report from a changed build of the application, and checks that
 * neither holds private words. The fixture prepares that build and leaves a log full of such words
 * where the application looks for its logs. The backend records what arrives under
 * `/outside/crashes`, and the test reads it back from there. One long test walks through a failed
 * sending, a successful one, an export and the measurements, and each stage relies on the page as
 * the stage before has left it.
 */
import { createHash } from 'node:crypto'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import type { ControlLogEntry } from '#shared/backend-api/control'
import { desktopIdentity } from '#shared/identity/desktop-identity'
import { button } from '../chat/chat-page'
import type { Backend } from '../lib/backend'
import { ACCOUNT, test as base, expect, type LaunchedApp } from '../lib/test'
import { createTestBuild, USER } from './test-build'

const TOKEN = `dev-${ACCOUNT}`
const NOTE_TITLE = 'Opening night, running order'
const PRIVATE = [TOKEN, USER.home, USER.name, USER.host, NOTE_TITLE, 'Doors at six']
/**
 * Holds the home folder, name, host and token in one line. The words "did not open" are harmless
 * and must survive, which `checkFiles` uses to see that the line got into the report at all.
 */
const LOGGED = `The file ${USER.home}/letter.txt of ${USER.name} on ${USER.host} did not open: /file?token=${TOKEN}`

const test = base.extend<{ reporting: LaunchedApp }>({
  reporting: async ({ launch, backend }, use) => {
    const folder = await mkdtemp(path.join(tmpdir(), 'tessaloom-feedback-'))
    const env = await createTestBuild(folder, `http://any@${new URL(backend.apiUrl).host}/outside/crashes/1`)
    const app = await launch({ env, prepare: (userData) => writeLog(path.dirname(userData)) })
    await use(app)
    // The application goes first, because its pages, cache and data lie in the folder that is
    // removed next.
    await app.dispose({ keepFolder: true })
    await rm(folder, { recursive: true, force: true })
  },
})

/** Leaves a day's log that holds what a report must not. */
async function writeLog(configFolder: string): Promise<void> {
  const folder = path.join(configFolder, 'tessaloom', 'logs')
  await mkdir(folder, { recursive: true })
  // The Swedish locale writes year, month and day with hyphens; without them the stamp has eight
  // digits.
  const stamp = new Date().toLocaleDateString('sv').replaceAll('-', '')
  await writeFile(path.join(folder, `${desktopIdentity.bundleId}-${stamp}.old.log`), `${LOGGED}\n`)
}

async function openForm(app: LaunchedApp) {
  await app.control({ command: 'click', target: 'menu', item: 'diagnostic-feedback' })
  const form = app.page.getByRole('dialog', { name: 'Report issue' })
  await form.waitFor()
  // Both are locators, which search anew at each use. So the test can keep the first pair through
  // a reload and later openings of the form.
  return { form, note: form.getByRole('textbox', { name: 'What happened?' }) }
}

interface ReportPart {
  readonly type: string
  readonly filename?: string
  readonly content: string
}

/**
 * Returns whole reports, with all their parts, if at least one part is of the given kind.
 */
async function received(backend: Backend, kind: string): Promise<readonly (readonly ReportPart[])[]> {
  const calls = (await backend.calls('/outside/crashes')) as readonly (ControlLogEntry & { body: ReportPart[] })[]
  return calls.map(({ body }) => body).filter((parts) => parts.some(({ type }) => type === kind))
}

/** Checks the report's files against the list in its manifest, and that they hold nothing private. */
function checkFiles(read: (filename: string) => string | undefined): void {
  const { files } = JSON.parse(read('manifest.json') ?? '')
  // The arrays must agree in length and order, so a third file in the manifest fails here too.
  expect(files).toMatchObject([{ filename: 'probes.json' }, { filename: 'desktop-main.log' }])
  for (const { filename, sha256 } of files) {
    const text = read(filename) ?? ''
    // A file that the manifest names but `read` does not find is hashed as empty text, and so does
    // not match the sum of a file with content.
    expect(createHash('sha256').update(text).digest('hex')).toBe(sha256)
    expectNothingPrivate(text)
  }
  // Without this, a report that had dropped the log line altogether would pass as private.
  expect(read('desktop-main.log')).toContain('did not open')
}

function expectNothingPrivate(text: string): void {
  expect(PRIVATE.filter((word) => text.includes(word))).toEqual([])
}

test('a problem report that was not sent keeps its text, and none holds anything private', async ({
  reporting: app,
  backend,
}) => {
  const { page } = app
  await app.navigate('/boards')
  await page.getByText(NOTE_TITLE).first().click()

  // Aborted requests do not reach the backend, so the failed sending leaves no entry in its calls.
  await page.route('**/outside/crashes/**', (route) => route.abort())
  const { form, note } = await openForm(app)
  await page.keyboard.type(`The board flickers, see ${USER.home}/film.mp4`)
  await form.getByText('Note sync').click()
  await button(form, 'Send report').click()
  await form.getByText('The report was not sent. Your text is kept.').waitFor()
  // The reload discards what the page holds in memory, so the text has to come back from somewhere
  // more lasting.
  await page.reload()
  // The text is offered to whom it belongs.
  await page.getByTitle(NOTE_TITLE).waitFor()

  await page.unroute('**/outside/crashes/**')
  await openForm(app)
  expect(await note.inputValue()).toContain('The board flickers')
  await button(form, 'Send report').click()
  await page.getByText('Report sent').waitFor()
  // `more` takes any further reports: the two attempts together must have delivered exactly one.
  const [parts = [], ...more] = await received(backend, 'feedback')
  expect(more).toEqual([])
  // The expected text stops before the path, whose home folder must not be in the report.
  expect(parts[0]?.content).toContain('The board flickers, see')
  expectNothingPrivate(JSON.stringify(parts))
  checkFiles((name) => parts.find(({ filename }) => filename === name)?.content)

  await openForm(app)
  expect(await note.inputValue()).toBe('')
  // Otherwise a dialog would ask where to save it.
  await page.evaluate(() => Object.defineProperty(window, 'showSaveFilePicker', { value: undefined }))
  // The wait starts before the click, or a quick download could be missed.
  const download = page.waitForEvent('download')
  await button(form, 'Export details').click()
  const archive = unzipSync(await readFile(await (await download).path()))
  checkFiles((name) => archive[name] && strFromU8(archive[name]))

  // Measurements and errors go there too. When a page is hidden, one tells which click took longest to answer.
  await page.keyboard.press('Escape')
  // The click below is meant for the page and must not meet the closing dialog.
  await form.waitFor({ state: 'detached' })
  await page.evaluate(() => {
    const beBusy = () => {
      // Blocks the page's thread for 500 ms, so that the next click is measured as a slow one.
      for (const end = performance.now() + 500; performance.now() < end; );
    }
    addEventListener('click', beBusy, { once: true })
  })
  await page.getByTitle(NOTE_TITLE).click()
  await page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // The click is already over. `buffered` delivers its entry all the same, and the idle
        // callback gives other observers time to receive it as well.
        const observer = new PerformanceObserver((list) => {
          if (list.getEntries().some(({ duration }) => duration >= 500)) requestIdleCallback(() => resolve())
        })
        observer.observe({ type: 'event', buffered: true })
      }),
  )
  await page.evaluate(() => {
    // The window stays visible, so the page is merely told that it is hidden.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  const readClicks = async () => JSON.stringify(await received(backend, 'span'))
  // The measurement names the clicked element by its title attribute, and this title is the
  // private name of the note. Hence the check of all calls below, whatever their kind.
  await expect.poll(readClicks).toContain('[title=')
  expectNothingPrivate(JSON.stringify(await backend.calls('/outside/crashes')))
})
