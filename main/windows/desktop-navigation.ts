import { randomUUID } from 'node:crypto'
import type { BrowserWindow, WebContents } from 'electron'
import { IpcCancelledError } from '#main/ipc/ipc-error'
import { platformChannels } from '#shared/ipc/channels'
import type { DeepLinkNavigateReceipt, DeepLinkStatus } from '#shared/ipc/deep-link'
import type { WindowManager } from './window-manager'

const DEFAULT_RECEIPT_TIMEOUT_MS = 3000
/** A page that is still loading takes a route when it is ready. */
const LOAD_TIMEOUT_MS = 30_000

type NavigationWindows = Pick<WindowManager, 'createMainWindow' | 'focusContentRoute' | 'getMain'>

export interface DesktopNavigationOptions {
  showAndFocus(window: BrowserWindow): void
  /** Tells the user that what they opened cannot be shown. */
  showError(): void
  reportFailure(error: unknown): void
  readonly receiptTimeoutMs?: number
}

export interface DesktopNavigation {
  /** Creates the main window at the route that is waiting, and delivers every later one. */
  start(windows: NavigationWindows): Promise<BrowserWindow>
  open(route: string): Promise<void>
  /** Like `open`, but ends only when the page has taken the route, and fails when it does not. */
  openStrict(route: string): Promise<void>
  receiveNavigateResult(page: WebContents, receipt: DeepLinkNavigateReceipt): void
  /** Tells the user that what they opened cannot be shown. */
  showError(): void
}

interface PendingReceipt {
  readonly page: WebContents
  onReceived(): void
  onSettled(status: DeepLinkStatus): void
}

const unavailable = () => new Error('Main renderer unavailable')

/** Delivers external routes to the main window. There is one slot, in which a newer route replaces an older one. */
export function createDesktopNavigation(options: DesktopNavigationOptions): DesktopNavigation {
  const { showAndFocus, showError, reportFailure, receiptTimeoutMs = DEFAULT_RECEIPT_TIMEOUT_MS } = options
  const receipts = new Map<string, PendingReceipt>()
  let windows: NavigationWindows | null = null
  let waitingRoute: string | null = null
  let draining: Promise<void> | null = null

  const takeWaitingRoute = () => {
    const route = waitingRoute
    waitingRoute = null
    return route
  }

  /** Ends when the page has taken the route, or, if strict, when it shows it or does not. */
  function deliverWithReceipt(window: BrowserWindow, route: string, strict: boolean): Promise<void> {
    const page = window.webContents
    const requestId = randomUUID()
    return new Promise((resolve, reject) => {
      const end = (settle: () => void) => () => {
        clearTimeout(timer)
        receipts.delete(requestId)
        window.off('closed', fail)
        for (const event of LOST_PAGE_EVENTS) page.off(event as 'destroyed', fail)
        page.off('did-navigate', repeat)
        settle()
      }
      const fail = end(() => reject(unavailable()))
      // The document that got the route was replaced by a reload before it showed it.
      const repeat = end(() => deliverWithReceipt(window, route, strict).then(resolve, reject))
      const isPatient = !strict || page.isLoadingMainFrame()
      const timer = setTimeout(fail, isPatient ? LOAD_TIMEOUT_MS : receiptTimeoutMs)
      const settle: Record<DeepLinkStatus, () => void> = {
        navigated: end(resolve),
        cancelled: end(() => reject(new IpcCancelledError())),
        failed: end(() => reject(new Error('Main renderer navigation failed'))),
      }
      // Once the page has the route, only losing the page ends the wait: a question to the user may take its time.
      receipts.set(requestId, {
        page,
        onReceived: strict ? () => clearTimeout(timer) : end(resolve),
        onSettled: (status) => settle[status](),
      })
      window.once('closed', fail)
      for (const event of LOST_PAGE_EVENTS) page.once(event as 'destroyed', fail)
      page.once('did-navigate', repeat)
      try {
        page.send(platformChannels.deepLink.navigate, route, requestId)
      } catch {
        fail()
      }
    })
  }

  async function deliverRoute(manager: NavigationWindows, route: string, strict: boolean): Promise<void> {
    if (await manager.focusContentRoute(route)) return
    const window = manager.getMain()
    if (window === null) {
      showAndFocus(await manager.createMainWindow(route))
      return
    }
    const page = window.webContents
    if (page.isDestroyed() || page.isCrashed()) throw unavailable()
    showAndFocus(window)
    await deliverWithReceipt(window, route, strict)
  }

  async function deliverWaiting(manager: NavigationWindows, alreadyDelivered: string | null): Promise<void> {
    let lastDelivered = alreadyDelivered
    for (let route = takeWaitingRoute(); route !== null; route = takeWaitingRoute()) {
      if (route === lastDelivered) continue
      try {
        await deliverRoute(manager, route, false)
        lastDelivered = route
      } catch (error) {
        reportFailure(error)
        showError()
      }
    }
  }

  async function drain(alreadyDelivered: string | null = null): Promise<void> {
    if (windows === null || draining !== null) return
    draining = deliverWaiting(windows, alreadyDelivered)
    await draining
    draining = null
    // A route may have come between the end of the deliveries and this line.
    if (waitingRoute !== null) await drain()
  }

  return {
    showError,
    async start(manager) {
      const initialRoute = takeWaitingRoute()
      let window: BrowserWindow
      try {
        window = await manager.createMainWindow(initialRoute ?? '/')
      } catch (error) {
        if (initialRoute !== null || waitingRoute !== null) showError()
        throw error
      }
      windows = manager
      if (initialRoute !== null) showAndFocus(window)
      await drain(initialRoute)
      return window
    },
    open(route) {
      waitingRoute = route
      return drain()
    },
    async openStrict(route) {
      await draining
      if (windows === null) throw unavailable()
      await deliverRoute(windows, route, true)
    },
    receiveNavigateResult(page, receipt) {
      const pending = receipts.get(receipt.requestId)
      if (pending === undefined || pending.page !== page) return
      if (receipt.kind === 'received') pending.onReceived()
      else pending.onSettled(receipt.status)
    },
  }
}

/** The events after which a page will not take a route. */
const LOST_PAGE_EVENTS = ['destroyed', 'render-process-gone', 'unresponsive']
