import { readdir, readlink } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import type { CDPSession, Page } from 'playwright-core'
import { noteNamed, setViewMode } from '../boards/boards-page'
import { composer } from '../chat/chat-page'
import { expect, type LaunchedApp } from '../lib/test'
import { FN } from '../lib/voice-desktop'
import { titleField } from '../note/note-page'
import { test, type VoiceUser, waitForVoiceKeyboard } from '../settings/voice-user'

const ROUNDS = 10
/** Connections stay open for 5 seconds after their last request. */
const CONNECTIONS_MS = 6000

async function closeWindow(page: Page): Promise<void> {
  const closed = page.waitForEvent('close')
  await page.evaluate(() => {
    const { windows, contentWindows } = window.__TESSALOOM__
    void windows.close(contentWindows.initial.windowId)
  })
  await closed
}

/** Opens and closes a note's own window and the settings, shows the main pages, and dictates. */
async function playRound(app: LaunchedApp, user: VoiceUser): Promise<void> {
  const { page } = app
  await app.navigate('/boards')
  await noteNamed(page, 'Opening night, running order').dblclick()
  const note = await app.findPage('/content-window')
  await app.navigate('/voice-keyboard')
  await page.getByRole('button', { name: 'Voice keyboard settings' }).click()
  const settings = await app.findPage('/settings')
  await titleField(note).waitFor()
  await settings.getByRole('heading', { name: 'Voice keyboard', level: 1 }).waitFor()
  await Promise.all([note, settings].map(closeWindow))

  await app.navigate('/calendar')
  await page.getByRole('button', { name: 'Today' }).waitFor()
  await app.navigate('/ai')
  await user.activate(page)
  await composer(page).fill('')
  await user.say([FN], 'good evening')
  await expect.poll(() => composer(page).inputValue()).toBe('Good evening.')
}

/** What the core and the main page hold. The core's listeners are among its functions. */
async function count({ process, control }: LaunchedApp, session: CDPSession) {
  const [files, threads] = await Promise.all([readdir(`/proc/${process.pid}/fd`), readdir(`/proc/${process.pid}/task`)])
  const targets = await Promise.all(files.map((file) => readlink(`/proc/${process.pid}/fd/${file}`).catch(() => '')))
  // The browser keeps a varying number of spare connections, each with some ten functions.
  const connections = targets.filter((target) => target.startsWith('socket:')).length
  const functions = Number(await control({ command: 'functions' })) - 10 * connections
  await session.send('HeapProfiler.collectGarbage')
  const { nodes, jsEventListeners: listeners } = await session.send('Memory.getDOMCounters')
  return { files: files.length, threads: threads.length, functions, nodes, listeners }
}

test('windows, dictations and changes of page leave nothing behind', { timeout: 180_000 }, async ({ user, launch }) => {
  const app = await launch({ env: user.env, voice: 'on' })
  const session = await app.page.context().newCDPSession(app.page)
  await setViewMode(app.page, 'masonry')
  await waitForVoiceKeyboard(app)
  await playRound(app, user)
  // The first count leaves something behind itself.
  await count(app, session)
  await sleep(CONNECTIONS_MS)
  const before = await count(app, session)

  for (let round = 0; round < ROUNDS; round += 1) await playRound(app, user)
  const findLeaks = async () => {
    const now = Object.entries(await count(app, session))
    const changes = now.map(([name, value]) => ({ name, growth: value - before[name as keyof typeof before] }))
    // What leaks once a round grows by their number. Three connections more or less are usual.
    return changes.filter(({ growth }) => growth > ROUNDS / 2)
  }
  await expect.poll(findLeaks, { timeout: 30_000, interval: 1000 }).toEqual([])
})
