import { rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import type { Frame, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { PermissionAccessExit } from '#shared/ipc/permission'
import type { PermissionAccessContext } from '#shared/permission-domain/access'
import { type Application, startApplication } from '../lib/application'
import { bringToFront } from '../lib/bring-to-front'
import { type Desktop, openDesktop } from '../lib/desktop'

const NOTHING_ALLOWED = { microphone: 'undetermined', accessibility: 'denied', camera: 'denied' }

let desktop: Desktop
let application: Application
let main: Page
const exits: PermissionAccessExit[] = []

const inFolder = (name: string) => path.join(desktop.folder, name)
/** Changes what the user allows, as the system's settings would. */
const setPrivacy = (privacy: Record<string, string>) => writeFileSync(inFolder('privacy.json'), JSON.stringify(privacy))

/** Gives the desktop a silent microphone and returns its sound server's environment. */
function plugInMicrophone(): string {
  const socket = inFolder('pulse')
  // Browsers do not list a sink's monitor as a microphone, so it is remapped to another source.
  const modules = [
    `module-native-protocol-unix socket=${socket}`,
    'module-null-sink sink_name=silence',
    'module-remap-source master=silence.monitor source_name=microphone',
  ]
  const options = ['-n', '--exit-idle-time=-1', '--use-pid-file=no', ...modules.flatMap((name) => ['-L', name])]
  desktop.start('pulseaudio', options)
  return `unix:${socket}`
}

/** The permission helper is a `node` script: this wrapper blocks it while a file exists. */
function writeSlowNode(): void {
  const wait = `case "$1" in *macos-permission-helper) while [ -e '${inFolder('hang')}' ]; do sleep 1; done;; esac`
  writeFileSync(inFolder('node'), `#!/bin/sh\ntrap '' TERM\n${wait}\nexec '${process.execPath}' "$@"\n`, {
    mode: 0o755,
  })
}

beforeAll(async () => {
  desktop = await openDesktop()
  setPrivacy(NOTHING_ALLOWED)
  writeSlowNode()
  application = await startApplication({
    env: {
      DISPLAY: desktop.env.DISPLAY,
      PATH: `${desktop.folder}:${process.env.PATH}`,
      PULSE_SERVER: plugInMicrophone(),
      HOST_PRIVACY_FILE: inFolder('privacy.json'),
    },
  })
  main = await application.findPage('/auth')
  await main.exposeFunction('noteExit', (exit: PermissionAccessExit) => exits.push(exit))
  await main.evaluate('__TESSALOOM__.permissionAccess.onExit(noteExit)')
})

afterAll(async () => {
  await application?.dispose()
  await desktop?.close()
})

beforeEach(() => {
  exits.length = 0
  setPrivacy(NOTHING_ALLOWED)
})

async function openAccess(context: PermissionAccessContext): Promise<Page> {
  await main.evaluate((wanted) => window.__TESSALOOM__.permissionAccess.open(wanted), context)
  const access = await application.findPage(new RegExp(`^/permission-access\\?context=${context}`))
  await access.getByRole('list').waitFor()
  return access
}

/** Each step's title and trailing status. */
const readSteps = (access: Page) =>
  access
    .getByRole('listitem')
    .evaluateAll((steps) => steps.map((step) => [step.querySelector('h2')?.textContent, step.lastChild?.textContent]))

/** A window that is still closing would be taken for the next test's. */
async function waitUntilClosed(): Promise<void> {
  await vi.waitFor(() => expect(application.pages().filter((page) => page.url().includes('permission'))).toEqual([]))
}

async function dismissAccess(): Promise<void> {
  await main.evaluate(() => window.__TESSALOOM__.permissionAccess.dismiss())
  await waitUntilClosed()
}

test('a permission granted in the system settings advances the steps when the user returns', async () => {
  const access = await openAccess('recording')
  expect(await readSteps(access)).toEqual([
    ['Record your voice', 'Allow'],
    ['Record what this Mac plays', ''],
  ])
  setPrivacy({ ...NOTHING_ALLOWED, microphone: 'granted' })
  for (const page of [main, access]) await bringToFront(page)
  await vi.waitFor(async () =>
    expect(await readSteps(access)).toEqual([
      ['Record your voice', 'Allowed'],
      ['Record what this Mac plays', 'Allow'],
    ]),
  )
  await access.getByRole('button', { name: 'Allow' }).click()
  await access.getByText('No sound was heard.').waitFor()
  await access.getByRole('button', { name: 'Start recording' }).click()
  await vi.waitFor(() => expect(exits).toEqual([{ context: 'recording', kind: 'completed' }]))
  await waitUntilClosed()
})

test('a window that is closed early, or needed for something else, counts as dismissed and opens again', async () => {
  await openAccess('recording')
  const access = await openAccess('voice-keyboard')
  expect(await readSteps(access)).toEqual([
    ['Type into other apps', 'Allow'],
    ['Hear your dictation', ''],
  ])
  await bringToFront(access)
  await Promise.all([access.waitForEvent('close'), desktop.xdotool('key', 'alt+F4')])
  await vi.waitFor(() =>
    expect(exits).toEqual([
      { context: 'recording', kind: 'dismissed' },
      { context: 'voice-keyboard', kind: 'dismissed' },
    ]),
  )
  await openAccess('voice-keyboard')
  await dismissAccess()
})

test('a window whose page cannot be loaded counts as dismissed, and the next request opens a new one', async () => {
  const pages = main.context()
  await pages.route('**/permission-access*', (route) => route.abort('connectionrefused'))
  await main.evaluate(() => window.__TESSALOOM__.permissionAccess.open('recording'))
  await vi.waitFor(() => expect(exits).toEqual([{ context: 'recording', kind: 'dismissed' }]), 10_000)
  await pages.unrouteAll()
  await openAccess('recording')
  await dismissAccess()
})

test('a permission that the system does not prompt for opens its settings pane', async () => {
  const access = await openAccess('voice-keyboard')
  await access.getByRole('button', { name: 'Allow' }).click()
  const { details } = await application.nextCall('shell.openExternal')
  expect(details).toBe('x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility')
  await dismissAccess()
})

/** Runs in a page or a frame. */
const tryDevice = (device: string) =>
  navigator.mediaDevices.getUserMedia({ [device]: true }).then(
    () => 'open',
    (error: Error) => error.name,
  )

/** Embeds a foreign page in one of our frames, like an attached file. */
async function attachForeignPage(page: Page): Promise<{ frame: Frame; close(): void }> {
  const server = createServer((_, response) => response.setHeader('content-type', 'text/html').end('<h1>Attached</h1>'))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  await page.evaluate((url) => {
    const element = document.createElement('iframe')
    element.src = url
    element.allow = 'camera; microphone'
    document.body.append(element)
  }, address)
  const frame = await vi.waitUntil(() => page.frames().find((candidate) => candidate.url() === address))
  await frame.getByText('Attached').waitFor()
  return { frame, close: () => server.close() }
}

test('our own page gets the microphone, a foreign one in a frame of ours does not', async () => {
  setPrivacy({ ...NOTHING_ALLOWED, microphone: 'granted' })
  expect(await main.evaluate(tryDevice, 'audio')).toBe('open')
  const { frame, close } = await attachForeignPage(main)
  expect(await frame.evaluate(tryDevice, 'audio')).toBe('NotAllowedError')
  close()
})

test('the same holds for the camera, and for packaged pages', async () => {
  const withCamera = await startApplication({
    script: 'e2e/permission/fake-camera-application.mjs',
    env: { HOST_PACKAGED: '1' },
  })
  try {
    const page = await withCamera.findPage('/auth')
    expect(await page.evaluate(tryDevice, 'video')).toBe('open')
    const { frame, close } = await attachForeignPage(page)
    expect(await frame.evaluate(tryDevice, 'video')).toBe('NotAllowedError')
    close()
  } finally {
    await withCamera.dispose()
  }
})

test('a hanging permission read times out and keeps the last known state', async () => {
  const read = () => main.evaluate(() => window.__TESSALOOM__.permission?.getSnapshot())
  const known = await read()
  writeFileSync(inFolder('hang'), '')
  try {
    expect(await read()).toEqual(known)
  } finally {
    rmSync(inFolder('hang'))
  }
})
