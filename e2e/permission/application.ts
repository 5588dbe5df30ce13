import { writeFileSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { createServer } from 'node:net'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { vi } from 'vitest'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import { openDesktop } from '../keys/desktop'

declare global {
  interface Window {
    readonly __TESSALOOM__: DesktopBridge
  }
}

type Privacy = Readonly<Record<string, 'granted' | 'denied' | 'undetermined'>>

async function findFreePort(): Promise<number> {
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = server.address()
  await new Promise((resolve) => server.close(resolve))
  return typeof address === 'object' && address !== null ? address.port : 0
}

/** Starts the built application on a desktop of its own, with privacy settings that the test changes. */
export async function startApplication(privacy: Privacy) {
  const desktop = await openDesktop()
  const privacyFile = path.join(desktop.folder, 'privacy.json')
  const setPrivacy = (changes: Privacy) => writeFileSync(privacyFile, JSON.stringify(changes))
  setPrivacy(privacy)

  // The application looks for its helpers below the folder it is started from first.
  const helperFolder = path.join(desktop.folder, 'resources/bin')
  const helperHangs = path.join(desktop.folder, 'helper-hangs')
  const helper = path.resolve('out/resources/bin/macos-permission-helper')
  await mkdir(helperFolder, { recursive: true })
  await writeFile(
    path.join(helperFolder, 'macos-permission-helper'),
    `#!/bin/sh\ntrap '' TERM\nwhile [ -e '${helperHangs}' ]; do sleep 1; done\nexec '${helper}' "$@"\n`,
    { mode: 0o755 },
  )

  const port = await findFreePort()
  const child = desktop.start(process.execPath, [path.resolve('scripts/app.mjs')], {
    cwd: desktop.folder,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      XDG_CONFIG_HOME: desktop.folder,
      XDG_DATA_HOME: desktop.folder,
      TMPDIR: desktop.folder,
      HOST_DEBUG_PORT: String(port),
      HOST_CONTROL: path.join(desktop.folder, 'control'),
      HOST_PRIVACY_FILE: privacyFile,
    },
  })
  await new Promise<void>((resolve) => {
    if (child.stdout) createInterface({ input: child.stdout }).on('line', (line) => line === 'ready' && resolve())
  })
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const context = browser.contexts()[0] as BrowserContext

  /** The window whose address contains the text, as soon as there is one. */
  const findPage = (address: string): Promise<Page> =>
    vi.waitUntil(() => context.pages().find((page) => page.url().includes(address)), { timeout: 10_000 })

  return {
    desktop,
    setPrivacy,
    helperHangs,
    findPage,
    async close() {
      await browser.close()
      await desktop.close()
    },
  }
}
