import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { PageConfig } from '../ipc/page-messages'
import { LoopbackServer, type PageLine } from '../ipc/server'
import { type Addresses, createAddresses } from '../network/addresses'
import { protocol } from '../network/protocol'
import { X11Display } from '../x11/display'
import { Pointer } from '../x11/pointer'
import { WindowCatcher } from '../x11/window-catcher'
import { Browser, type BrowserPage } from './browser'

export interface RuntimeOptions {
  /** Part of the user agent: "name/version". */
  appProduct: string
  profileFolder: string
  isPackaged: boolean
  /** Extra switches for the browser. */
  switches: string[]
}

/** Prepares a page before its first script and handles its requests. */
export interface PageOwner {
  /** Authenticates this page's documents to the core. */
  readonly secret: string
  readonly startAddress: string
  readonly targetId: string
  /** Called when the page with the owner's start URL appears. */
  adopt(page: BrowserPage): void
  /** Called when a window opened by the owner's page appears. */
  adoptPopup(page: BrowserPage): void
  findDocument(documentId: string, origin: string): Promise<PageLine | undefined>
}

/** The browser and the server behind its pages, shared by everything that needs them. */
export interface Runtime {
  browser: Browser
  addresses: Addresses
  /** A download that never delivers a byte; the save dialog is opened for it. */
  endlessDownloadUrl: string
  /** Without a display the browser runs headless. */
  display: X11Display | undefined
  pointer: Pointer | undefined
  windowCatcher: WindowCatcher | undefined
  userAgent: string
  /** The part of the preload configuration that is the same for all windows. */
  pageConfig: Omit<PageConfig, 'secret' | 'isFrameless' | 'process'>
  preloadRuntime: string
}

const owners = new Set<PageOwner>()
let running: Runtime | undefined

export function runtime(): Runtime {
  if (running === undefined) throw new Error('host: the application is not ready')
  return running
}

export function isRunning(): boolean {
  return running !== undefined
}

/** Whether a person uses this run: there is a display, and no program controls it. */
export function isOnDesktop(): boolean {
  return running?.display !== undefined && !process.env.HOST_CONTROL
}

export function registerPageOwner(owner: PageOwner): void {
  owners.add(owner)
}

export function removePageOwner(owner: PageOwner): void {
  owners.delete(owner)
}

function handOver(page: BrowserPage): void {
  const everyone = [...owners]
  const opener = everyone.find(({ targetId }) => targetId === page.openerId)
  const owner = everyone.find(({ startAddress }) => startAddress === page.url)
  if (opener !== undefined) opener.adoptPopup(page)
  else if (owner !== undefined) owner.adopt(page)
  else if (page.url.startsWith('devtools:')) page.session.send('Runtime.runIfWaitingForDebugger').catch(() => {})
  // The window was closed before it appeared.
  else running?.browser.closePage(page.targetId)
}

export async function startRuntime({ appProduct, profileFolder, isPackaged, switches }: RuntimeOptions): Promise<void> {
  const addressConfig = protocol.addressConfig(isPackaged)
  const addresses = createAddresses(addressConfig)
  const endlessDownloadUrl = `http://download.${addressConfig.key}.localhost/`
  const server = await LoopbackServer.listen({
    findPage: async (secret, documentId, origin) =>
      [...owners].find((owner) => owner.secret === secret)?.findDocument(documentId, origin),
    addresses,
    endlessDownloadUrl,
    answerScheme: (request) => protocol.answer(request),
  })
  const display = process.env.HEADLESS || !process.env.DISPLAY ? undefined : await X11Display.connect()
  const pagePort = isPackaged ? server.port : Number(process.env.HOST_PAGE_PORT ?? 80)
  const browser = await Browser.launch({
    profileFolder,
    switches,
    headless: display === undefined,
    hosts: { 'localhost:80': pagePort, [`*.${addressConfig.key}.localhost:80`]: server.port },
    onPage: handOver,
  })
  const readScript = (name: string) => readFileSync(path.join(__dirname, name), 'utf8')
  running = {
    browser,
    addresses,
    endlessDownloadUrl,
    display,
    pointer: display && (await Pointer.follow(display)),
    windowCatcher: display && (await WindowCatcher.follow(display, browser.processId)),
    userAgent: await readUserAgent(browser, appProduct),
    pageConfig: { server: server.host, addresses: addressConfig, portWorkerSource: readScript('port-worker.js') },
    preloadRuntime: readScript('preload-runtime.js'),
  }
}

/** The browser's user agent, with the product tokens of the application and of Electron added. */
async function readUserAgent(browser: Browser, appProduct: string): Promise<string> {
  const { userAgent } = await browser.devTools.send('Browser.getVersion')
  return userAgent
    .replace('HeadlessChrome/', 'Chrome/')
    .replace(/Chrome\/\S+/, `${appProduct} $& Electron/${process.versions.electron}`)
}
