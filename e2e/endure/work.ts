import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { chooseFromAccountMenu } from '../lib/account-menu'
import { retry } from '../lib/retry'
import { FN, isListening } from '../lib/voice-desktop'
import { openNewNote, titleField } from '../note/note-page'
import { press, recordOn, startFromSidebar } from '../recording/recording-screen'
import { announceText, type Ledger, SPOKEN_WORD, type TypedText } from './ledger'
import type { Session, Surroundings } from './surroundings'

const KEY_INTERVAL_MS = 40
const TAKE_MS = 1500

interface Workplace extends Session {
  readonly surroundings: Surroundings
  readonly ledger: Ledger
}

/** What a user does until the application is killed, at a moment between these two. */
export interface Work {
  readonly name: string
  readonly killedAfterMs: readonly [number, number]
  run(workplace: Workplace): Promise<void>
}

async function typeText(page: Page, { text, keyTimes }: TypedText): Promise<void> {
  for (const key of text) {
    await page.keyboard.type(key)
    keyTimes.push(Date.now())
    await sleep(KEY_INTERVAL_MS)
  }
}

/** Writes a title and the first lines below it. */
async function write(page: Page, ledger: Ledger, place: TypedText['place']): Promise<void> {
  await titleField(page).click()
  await typeText(page, announceText(ledger, place))
  await titleField(page).press('Enter')
  await page.locator('[contenteditable=true]:focus').waitFor()
  await typeText(page, announceText(ledger, place))
}

async function startRecording(page: Page): Promise<void> {
  await startFromSidebar(page)
  await titleField(page).waitFor()
}

export async function openRecordingSettings({ application, page }: Session): Promise<Page> {
  await chooseFromAccountMenu(page, 'Settings')
  const settings = await application.findPage('/settings')
  await settings.getByRole('navigation').getByRole('button', { name: 'Recording' }).click()
  await settings.getByRole('heading', { name: 'Recording', level: 1 }).waitFor()
  return settings
}

/** The recordings that are not a note yet. */
export const interruptedRows = (settings: Page) =>
  settings.getByRole('listitem').filter({ has: settings.getByRole('button', { name: 'Continue' }) })

export async function restoreFirstRecording(settings: Page): Promise<void> {
  await interruptedRows(settings).first().getByRole('button', { name: 'More options' }).click()
  await settings.getByRole('menuitem', { name: 'Restore as note' }).click()
}

export const WORKS: readonly Work[] = [
  {
    name: 'writes a note',
    killedAfterMs: [500, 8000],
    async run({ page, ledger }) {
      await openNewNote(page)
      await write(page, ledger, 'note')
    },
  },
  {
    name: 'records',
    killedAfterMs: [500, 8000],
    async run({ page, ledger }) {
      await startRecording(page)
      await write(page, ledger, 'recording')
    },
  },
  {
    name: 'uploads a recording',
    killedAfterMs: [4000, 12_000],
    async run({ page, ledger }) {
      await startRecording(page)
      await typeText(page, announceText(ledger, 'recording'))
      await recordOn(page)
      await press(page, 'Finish')
    },
  },
  {
    name: 'restores a recording',
    killedAfterMs: [1500, 6000],
    async run(workplace) {
      const settings = await openRecordingSettings(workplace)
      const isEmpty = settings.getByText('Interrupted recordings and backups')
      await interruptedRows(settings).first().or(isEmpty).waitFor()
      if (!(await isEmpty.isVisible())) await restoreFirstRecording(settings)
    },
  },
  {
    name: 'dictates',
    killedAfterMs: [3000, 10_000],
    async run({ page, ledger, surroundings: { backend, desktop } }) {
      await retry(async () => {
        if (!(await isListening(page))) throw new Error('The key listener is not ready')
      }, 30_000)
      for (;;) {
        await backend.control({ do: 'speech', text: `${SPOKEN_WORD} lies below the weir.` }).catch(() => {})
        await desktop.xdotool('keydown', FN)
        await sleep(TAKE_MS)
        await desktop.xdotool('keyup', FN)
        await sleep(TAKE_MS)
        const history = await page.evaluate(() => window.__TESSALOOM__.voiceInput.getHistory())
        if (!history.success) throw new Error(history.error.message)
        for (const { id, persisted } of history.data.entries) if (persisted) ledger.dictations.add(id)
      }
    },
  },
]
