/*
 * Runs the log from a call down to the lines on disk, with a mocked terminal, breadcrumb reporter
 * and clock. `openLog` builds a fresh log over one shared folder, and its `readFiles` waits for
 * pending writes before it reads the lines of each file. The tests cover redaction, the daily
 * files and their expiry, and what still works when an output fails.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { createMainLog } from './logger'

const hints = { homedir: '/home/Bob Smith', hostname: 'bobs-box', username: 'bobsmith' }
/**
 * Made once but removed after each test, so from the second test on the log or the test itself has
 * to create the whole path again.
 */
const folder = mkdtempSync(path.join(os.tmpdir(), 'log-'))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/** A log in its own folder, with captured terminal output. */
function openLog(now = new Date(2026, 11, 21, 23, 59, 59, 900)) {
  const terminal = { debug: vi.fn(), log: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  const breadcrumbs = vi.fn()
  const log = createMainLog(terminal, breadcrumbs)
  // Initialization replaces the methods of the console it is given. If that were `terminal`
  // itself, a write would call the replaced method, which writes again, and so on; the copy keeps
  // the mocks in place.
  const appConsole = { ...terminal }
  const clock = vi.fn(() => now)
  const options = { nativeOs: 'linux', configDirectory: folder, packageName: 'app', now: clock, hints } as const
  const pruned = log.initMainLogger({ ...options, console: appConsole })
  async function readFiles(): Promise<Record<string, string[]>> {
    await log.files.settle()
    const directory = path.join(folder, 'tessaloom', 'logs')
    const readLines = (name: string) => readFileSync(path.join(directory, name), 'utf8').trimEnd().split('\n')
    return Object.fromEntries(readdirSync(directory).map((name) => [name, readLines(name)]))
  }
  return { ...log, terminal, breadcrumbs, appConsole, clock, pruned, readFiles }
}

const START = '[2026-12-21 23:59:59.900]'

test.each([
  { secret: '/home/Bob Smith/My Notes/plan 2.txt', shown: '[REDACTED_PATH]' },
  { secret: 'bobsmith', shown: '[REDACTED_USER]' },
  { secret: 'bobs-box', shown: '[REDACTED_HOST]' },
  { secret: 'Bearer k3y.Of-the_user', shown: '[REDACTED_TOKEN]' },
  { secret: 'x-access-token: k3y', shown: 'x-access-token: [REDACTED]' },
  { secret: 'a4:83:e7:0c:1f:92', shown: '[REDACTED_MAC]' },
  { secret: "Bob's AirPods", shown: '<device:bluetooth#18d949d4>' },
])('the file shows $shown for $secret, first and last in a line', async ({ secret, shown }) => {
  const { logMain, appConsole, terminal, readFiles } = openLog()
  appConsole.log(`${secret} | stays`)
  appConsole.warn(`stays | ${secret}`)
  logMain.error('sync', 'Stays', { value: secret, rows: 3 })

  expect(await readFiles()).toEqual({
    'app-20261221.log': [
      `${START} [info] ${shown} | stays`,
      `${START} [warn] stays | ${shown}`,
      `${START} [error] [sync] Stays { value: '${shown}', rows: 3 }`,
    ],
  })
  expect(terminal.warn).toHaveBeenCalledWith(`stays | ${secret}`)
})

test('redacts values hidden behind a line break or quote inside data', async () => {
  const { logMain, readFiles } = openLog()
  // In rendered data a line break becomes a backslash and an `n`, which then stands right before
  // the path, as the escaped tab does before and after the token's first word. Both secrets must
  // still be found.
  logMain.info('notes', 'Read', {
    text: 'a\n/home/eve/b.txt\tBearer\tk3y-k3y-k3y',
    headers: { 'X-Access-Token': 'k3y' },
  })
  logMain.info('audio', 'Open', { deviceName: "Studio 'A' Mic", deviceUid: 'C0-FF-EE' })
  expect(await readFiles()).toEqual({
    'app-20261221.log': [
      `${START} [info] [notes] Read { text: 'a\\n[REDACTED_PATH]\\t[REDACTED_TOKEN]', headers: { 'X-Access-Token': '[REDACTED]' } }`,
      expect.stringMatching(/Open \{ deviceName: <device:unknown#\w{8}>, deviceUid: <device-id#\w{8}> \}$/),
    ],
  })
})

test('each day has its file, and expired ones go at the start', async () => {
  const directory = path.join(folder, 'tessaloom', 'logs')
  mkdirSync(directory, { recursive: true })
  // Counted from 21 December, the 14th has expired together with its rotated file, while the 15th
  // stays. The last name does not end in `.log` and must be left alone.
  for (const name of ['app-20261214.log', 'app-20261214.old.log', 'app-20261215.log', 'app-20261214.log.txt']) {
    writeFileSync(path.join(directory, name), 'old')
  }
  const { logMain, clock, pruned, readFiles } = openLog()
  logMain.info('a', 'before')
  // Midnight, 100 ms after the first record: the file is chosen anew for each record.
  clock.mockReturnValue(new Date(2026, 11, 22))
  logMain.info('a', 'after')
  // Logging does not wait for the deletion, so the test has to before it lists the folder.
  await pruned
  expect(Object.keys(await readFiles())).toEqual([
    'app-20261214.log.txt',
    'app-20261215.log',
    'app-20261221.log',
    'app-20261222.log',
  ])
})

test('logging goes on when the terminal or the reporter fails', async () => {
  const { logMain, terminal, breadcrumbs, readFiles } = openLog()
  terminal.warn.mockImplementation(() => {
    throw new Error('EPIPE')
  })
  breadcrumbs.mockImplementation(() => {
    throw new Error('no client')
  })
  logMain.warn('x', 'y')
  expect(await readFiles()).toEqual({ 'app-20261221.log': [`${START} [warn] [x] y`] })
  // The mock notes the call even though it throws. Breadcrumbs have their own word for the level
  // `warn`.
  expect(breadcrumbs).toHaveBeenCalledWith({
    category: 'main.log',
    message: '[x] y',
    level: 'warning',
    data: undefined,
  })
})
