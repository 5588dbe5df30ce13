import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { openLibrary } from './account-menu'
import type { Backend } from './backend'
import { ACCOUNT } from './test'

export interface WebBrowserOptions {
  /** The same account as in the application; null shows the sign-in screen. */
  readonly account?: string | null
  /** The first tab's route. */
  readonly route?: string
  readonly viewport?: { readonly width: number; readonly height: number }
  readonly colorScheme?: 'light' | 'dark'
  readonly locale?: string
  readonly hasTouch?: boolean
  /** Whether the microphone, a fake one that beeps, is allowed from the start. Otherwise the context has to grant it. */
  readonly microphone?: 'granted' | 'prompt'
  /** More arguments of Chromium. */
  readonly args?: readonly string[]
}

export interface WebBrowser {
  readonly context: BrowserContext
  /** The first tab. */
  readonly page: Page
  /** Opens another tab. It shares the session of the open ones; without any it shows the sign-in screen. */
  openTab(route?: string): Promise<Page>
  /** Closes the tab and opens its address in a new one. */
  reopenTab(tab: Page): Promise<Page>
  /**
   * Signs in on the sign-in screen that the tab shows, which then goes on to its address. An account that has signed
   * out is gone, so take another one.
   */
  signIn(tab: Page, account?: string): Promise<void>
  /** Errors in the consoles of all tabs so far, and exceptions that nothing caught. */
  faults(): readonly string[]
  close(): Promise<void>
  /** Ends the browser's process without warning, and opens the same profile again with the same options. */
  killAndReopen(): Promise<WebBrowser>
}

/** Shows the web form of the pages, served by the backend, in plain Chromium with a new profile. */
export async function openWebBrowser(
  backend: Pick<Backend, 'apiUrl'>,
  options: WebBrowserOptions = {},
): Promise<WebBrowser> {
  return openProfile(await mkdtemp(path.join(tmpdir(), 'tessaloom-browser-')), backend, options)
}

async function killBrowser(context: BrowserContext): Promise<void> {
  const session = await context.browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {}
  const main = processInfo.find(({ type }) => type === 'browser')
  if (main === undefined) throw new Error('The browser does not name its process')
  const closed = context.waitForEvent('close')
  process.kill(main.id, 'SIGKILL')
  await closed
}

async function openProfile(
  profile: string,
  backend: Pick<Backend, 'apiUrl'>,
  options: WebBrowserOptions,
): Promise<WebBrowser> {
  const { account = ACCOUNT, route = '/', args = [], viewport = { width: 1280, height: 800 }, ...others } = options
  const { microphone = 'granted', ...emulated } = others
  const { origin } = new URL(backend.apiUrl)
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: '/usr/bin/chromium',
    args: [
      '--no-sandbox',
      '--use-fake-device-for-media-stream',
      ...(microphone === 'granted' ? ['--use-fake-ui-for-media-stream'] : []),
      ...args,
    ],
    viewport,
    ...emulated,
  })
  const faults: string[] = []
  context.on('console', (message) => {
    if (message.type() === 'error') faults.push(`${message.text()} (${message.location().url})`)
  })
  context.on('weberror', (error) => faults.push(String(error.error().stack)))

  async function openTab(address = '/'): Promise<Page> {
    // The profile's first, empty tab stays open, because the browser ends with its last one.
    const tab = await context.newPage()
    await tab.goto(new URL(address, origin).href)
    return tab
  }

  async function signIn(tab: Page, name = ACCOUNT): Promise<void> {
    // A sign-in by code has an account named after the address. Tests name theirs through its developer token.
    await tab.route('**/auth/login/email*', (login) => login.fulfill({ json: { code: 0, data: `dev-${name}` } }), {
      times: 1,
    })
    await tab.getByLabel('E-mail address').fill(`${name}@reading-room.example`)
    await tab.keyboard.press('Enter')
    await tab.getByRole('heading', { name: 'Enter the code' }).waitFor()
    await tab.keyboard.type('0000')
    await tab.waitForURL(({ pathname }) => pathname !== '/auth')
    await openLibrary(tab)
  }

  const page = await openTab(route)
  if (account !== null) await signIn(page, account)
  return {
    context,
    page,
    openTab,
    async reopenTab(tab) {
      const address = tab.url()
      await tab.close()
      return openTab(address)
    },
    signIn,
    faults: () => faults,
    async close() {
      await context.close()
      await rm(profile, { recursive: true, force: true, maxRetries: 10 })
    },
    async killAndReopen() {
      await killBrowser(context)
      return openProfile(profile, backend, options)
    },
  }
}
