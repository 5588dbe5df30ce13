/*
 * Lists what a user may be doing at the moment the application is killed. An entry of WORKS first
 * brings the page into its state with `begin`; then `run` acts while the kill is on its way. Three
 * of the four runs loop until a call rejects, so whoever awaits them must expect a failure and not
 * a return. What is typed or dictated is noted in the shared ledger along the way, not at the end,
 * which a killed run does not reach.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { retry } from '../lib/retry'
import { FN, isListening } from '../lib/voice-desktop'
import { openNewNote, titleField } from '../note/note-page'
import { capsule, press, recordOn, startFromSidebar } from '../recording/recording-screen'
import { announceText, type Ledger, SPOKEN_WORD } from './ledger'
import type { Session, Surroundings } from './surroundings'

const KEY_INTERVAL_MS = 40
/**
 * A dictation holds the key this long and then waits as long again, so about three rounds fit into
 * the 10 s of that work.
 */
const TAKE_MS = 1500

interface Workplace extends Session {
  readonly surroundings: Surroundings
  readonly ledger: Ledger
}

/** What a user does when the application is killed. */
interface Work {
  readonly name: string
  /** The kill comes at a random moment after the start of `run`. */
  readonly longestMs: number
  begin?(workplace: Workplace): Promise<unknown>
  run(workplace: Workplace): Promise<void>
}

async function typeText(page: Page, ledger: Ledger): Promise<void> {
  const { text, keyTimes } = announceText(ledger)
  for (const key of text) {
    await page.keyboard.type(key)
    // The time is taken once the key has been typed. A key that the kill cuts off gets none.
    keyTimes.push(Date.now())
    await sleep(KEY_INTERVAL_MS)
  }
}

/** Adds to the title, and then writes below it without an end. */
async function write({ page, ledger }: Workplace): Promise<void> {
  await titleField(page).press('Control+End')
  await typeText(page, ledger)
  await titleField(page).press('Enter')
  // Enter moves the focus out of the title. Keys typed before that could still land in it.
  await page.locator('[contenteditable=true]:focus').waitFor()
  for (;;) await typeText(page, ledger)
}

/** Goes on with the recording that the last kill has interrupted, or else starts one. */
export async function record(page: Page): Promise<void> {
  await startFromSidebar(page)
  const resume = capsule(page).getByRole('button', { name: 'Resume', exact: true })
  const pause = capsule(page).getByRole('button', { name: 'Pause', exact: true })
  // `isVisible` below does not wait, so one of the two buttons must be there first.
  await resume.or(pause).waitFor()
  if (await resume.isVisible()) await resume.click()
  await pause.waitFor()
}

export const WORKS: readonly Work[] = [
  {
    name: 'writes a note',
    longestMs: 6000,
    begin: ({ page }) => openNewNote(page),
    run: write,
  },
  {
    name: 'records and writes',
    longestMs: 6000,
    begin: ({ page }) => record(page),
    run: write,
  },
  {
    name: 'finishes a recording',
    longestMs: 3000,
    async begin({ page }) {
      await record(page)
      await recordOn(page)
    },
    run: ({ page }) => press(page, 'Finish'),
  },
  {
    name: 'dictates',
    longestMs: 10_000,
    begin: ({ page }) =>
      retry(async () => {
        if (!(await isListening(page))) throw new Error('The key listener is not ready')
      }, 30_000),
    async run({ page, ledger, surroundings: { backend, desktop } }) {
      for (;;) {
        // The backend may be down.
        await backend.control({ do: 'speech', text: `${SPOKEN_WORD} lies below the weir.` }).catch(() => {})
        await desktop.xdotool('keydown', FN)
        await sleep(TAKE_MS)
        await desktop.xdotool('keyup', FN)
        await sleep(TAKE_MS)
        const history = await page.evaluate(() => window.__TESSALOOM__.voiceInput.getHistory())
        if (!history.success) throw new Error(history.error.message)
        // An entry that is not persisted yet is left out, and can still be added in a later round.
        for (const { id, persisted } of history.data.entries) if (persisted) ledger.dictations.add(id)
      }
    },
  },
]
