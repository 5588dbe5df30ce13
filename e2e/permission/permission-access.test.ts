import { rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { PermissionAccessExit } from '#shared/ipc/permission'
import type { PermissionAccessContext } from '#shared/permission-domain/access'
import { startApplication } from './application'

let application: Awaited<ReturnType<typeof startApplication>>
let main: Page
const exits: PermissionAccessExit[] = []

const NOTHING_ALLOWED = { microphone: 'undetermined', accessibility: 'denied', camera: 'denied' } as const

beforeAll(async () => {
  application = await startApplication(NOTHING_ALLOWED)
  main = await application.findPage('/auth')
  await main.exposeFunction('noteExit', (exit: PermissionAccessExit) => exits.push(exit))
  await main.evaluate('__TESSALOOM__.permissionAccess.onExit(noteExit)')
})

afterAll(() => application.close())

beforeEach(() => {
  exits.length = 0
  application.setPrivacy(NOTHING_ALLOWED)
})

async function openAccess(context: PermissionAccessContext): Promise<Page> {
  await main.evaluate((wanted) => window.__TESSALOOM__.permissionAccess.open(wanted), context)
  const access = await application.findPage(`/permission-access?context=${context}`)
  await access.getByRole('list').waitFor()
  return access
}

/** What stands at the end of each step. */
const readSteps = (access: Page) =>
  access
    .getByRole('listitem')
    .evaluateAll((steps) =>
      steps.map((step) => [step.querySelector('h2'), step.lastChild].map((part) => part?.textContent)),
    )

async function lookAway(access: Page): Promise<void> {
  const activate = async (title: string) =>
    application.desktop.xdotool('search', '--onlyvisible', '--name', title, 'windowactivate', '--sync')
  await activate(await main.title())
  await activate(await access.title())
}

test('a permission that is granted outside moves the steps on when the user comes back', async () => {
  const access = await openAccess('recording')
  expect(await readSteps(access)).toEqual([
    ['Record your voice', 'Allow'],
    ['Record what this Mac plays', ''],
  ])
  application.setPrivacy({ ...NOTHING_ALLOWED, microphone: 'granted' })
  await lookAway(access)
  await vi.waitFor(async () =>
    expect(await readSteps(access)).toEqual([
      ['Record your voice', 'Allowed'],
      ['Record what this Mac plays', 'Allow'],
    ]),
  )
  await access.getByRole('button', { name: 'Start recording' }).click()
  await vi.waitFor(() => expect(exits).toEqual([{ context: 'recording', kind: 'completed' }]))
})

test('a window that is closed early, or needed for something else, counts as dismissed and opens again', async () => {
  await openAccess('recording')
  const access = await openAccess('voice-keyboard')
  expect(await readSteps(access)).toEqual([
    ['Type into other apps', 'Allow'],
    ['Hear your dictation', ''],
  ])
  const closed = access.waitForEvent('close')
  await application.desktop.xdotool('search', '--name', await access.title(), 'windowclose')
  await closed
  await vi.waitFor(() =>
    expect(exits).toEqual([
      { context: 'recording', kind: 'dismissed' },
      { context: 'voice-keyboard', kind: 'dismissed' },
    ]),
  )
  await (await openAccess('voice-keyboard')).close()
})

test('a foreign page inside ours gets neither microphone nor camera', async () => {
  application.setPrivacy({ microphone: 'granted', camera: 'granted' })
  const server = createServer((_, response) => response.setHeader('content-type', 'text/html').end('<h1>Attached</h1>'))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  const tryMedia = (wanted: MediaStreamConstraints) =>
    navigator.mediaDevices.getUserMedia(wanted).then(
      () => 'open',
      (error: Error) => error.name,
    )

  await main.evaluate((address) => {
    const frame = document.createElement('iframe')
    frame.allow = 'microphone; camera'
    frame.src = address
    document.body.append(frame)
  }, `http://127.0.0.1:${port}/`)
  const frame = await vi.waitUntil(() => main.frames().find((candidate) => candidate.url().includes(String(port))))
  await frame.getByText('Attached').waitFor()
  expect(await frame.evaluate(tryMedia, { audio: true })).toBe('NotAllowedError')
  expect(await frame.evaluate(tryMedia, { video: true })).toBe('NotAllowedError')
  // This machine has no microphone, which only a page that may use one finds out.
  expect(await main.evaluate(tryMedia, { audio: true })).not.toBe('NotAllowedError')
  server.close()
})

test('a reading that hangs is given up, and what was known stays', async () => {
  const read = () => main.evaluate(() => window.__TESSALOOM__.permission.getSnapshot())
  const known = await read()
  writeFileSync(application.helperHangs, '')
  try {
    expect(await read()).toEqual(known)
  } finally {
    rmSync(application.helperHangs)
  }
})
