/*
 * Keeps at most one current run of the permission window and turns each way of ending it into one
 * exit report. `open` creates a window, moves the existing one to another context, or just brings
 * it forward, depending on `current`. All endings go through `endRun`, which clears `current`
 * before anything else happens. Events that arrive late from a window are compared with `current`,
 * so they cannot affect a newer run.
 */
import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import type { SenderPolicy } from '#main/ipc/trusted-sender'
import type { HostPlatform } from '#main/lib/host-platform'
import { isReplacedLoad } from '#main/windows/load-failure'
import { pagePreferences } from '#main/windows/page-preferences'
import { resolveTitlebarOptions } from '#main/windows/titlebar'
import { resolveRouteUrl } from '#main/windows/window-route'
import type { PermissionAccessExit, PermissionAccessOptions } from '#shared/ipc/permission'
import type { PermissionAccessContext } from '#shared/permission-domain/access'

const PERMISSION_ACCESS_WINDOW_ROUTE = '/permission-access'

interface AccessWindowLayout {
  readonly width: number
  readonly height: number
  /**
   * Where the window buttons sit on macOS; the other systems do not use it.
   */
  readonly controls: { readonly x: number; readonly y: number }
}

// The page's layout is made for exactly these sizes of its content.
const LAYOUTS: Readonly<Record<PermissionAccessContext, AccessWindowLayout>> = {
  'voice-keyboard': { width: 880, height: 620, controls: { x: 14, y: 12 } },
  recording: { width: 738, height: 720, controls: { x: 16, y: 16 } },
}

export interface PermissionAccessWindowOptions {
  readonly baseUrl: string
  readonly bridgePath: string
  readonly platform: HostPlatform
  readonly senders: Pick<SenderPolicy, 'register'>
  createWindow(options: BrowserWindowConstructorOptions): BrowserWindow
  /** Takes the focus from whichever application is in front. */
  activateApp(): void
  /** Watches the page for crashes and hangs. */
  watchWindow(window: BrowserWindow): void
  onExit(exit: PermissionAccessExit): void
}

/** The one window in which a user grants what a feature needs. Each run of it ends with exactly one exit. */
export interface PermissionAccessWindow {
  /**
   * Opening another context ends the current run as dismissed and reuses its window.
   */
  open(context: PermissionAccessContext, options?: PermissionAccessOptions): void
  /** Like `open`, but leaves somebody alone who is granting permissions for something else. */
  offer(context: PermissionAccessContext): void
  finish(): void
  dismiss(): void
}

/**
 * Replaced as a whole and never changed in place. The same window can serve several runs in turn.
 */
interface AccessRun {
  readonly window: BrowserWindow
  readonly context: PermissionAccessContext
  readonly practice: boolean
}

function permissionAccessUrl(baseUrl: string, context: PermissionAccessContext, practice: boolean): string {
  return resolveRouteUrl(
    baseUrl,
    `${PERMISSION_ACCESS_WINDOW_ROUTE}?context=${context}${practice ? '&practice=1' : ''}`,
  )
}

export function createPermissionAccessWindow(options: PermissionAccessWindowOptions): PermissionAccessWindow {
  const { baseUrl, platform, onExit } = options
  const isMac = platform.os === 'mac'
  let current: AccessRun | null = null

  // Ends the current run and returns its window for the caller to close or reuse, or null if there
  // was none. `current` is cleared before `onExit`, so a callback that opens the window again
  // starts a fresh run.
  function endRun(kind: PermissionAccessExit['kind']): BrowserWindow | null {
    if (current === null) return null
    const { window, context } = current
    current = null
    onExit({ context, kind })
    return window
  }

  function bringForward(window: BrowserWindow): void {
    if (isMac) options.activateApp()
    window.show()
    window.focus()
  }

  // Reports a failure as false and does not reject, so callers may leave the promise unawaited.
  // Destroying the window fires 'closed', which ends the run.
  async function load({ window, context, practice }: AccessRun): Promise<boolean> {
    try {
      await window.loadURL(permissionAccessUrl(baseUrl, context, practice))
      return true
    } catch (error) {
      // Left open it would stay hidden, and callers would wait for it forever.
      if (!isReplacedLoad(error) && !window.isDestroyed()) window.destroy()
      return false
    }
  }

  function openWindow(context: PermissionAccessContext, practice: boolean): void {
    const { width, height, controls } = LAYOUTS[context]
    const window = options.createWindow({
      ...resolveTitlebarOptions('auxiliary', platform.os),
      ...(isMac && { trafficLightPosition: controls }),
      width,
      height,
      useContentSize: true,
      resizable: false,
      maximizable: false,
      fullscreenable: false,
      show: false,
      webPreferences: pagePreferences(options),
    })
    const run = { window, context, practice }
    // Set before the load starts, because the handlers below recognise their run by its window.
    current = run
    options.senders.register(window)
    options.watchWindow(window)
    window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
    // A file that is dropped on the page would take its place.
    window.webContents.on('will-navigate', (event) => event.preventDefault())
    // After `finish` or `dismiss` there is no current run, or already one with another window, so
    // this reports only a close that nothing else has accounted for.
    window.once('closed', () => {
      if (current?.window === window) endRun('dismissed')
    })
    // The window was created hidden and appears only once its page has loaded, unless its run has
    // ended by then.
    void load(run).then((isLoaded) => {
      if (isLoaded && current?.window === window) bringForward(window)
    })
  }

  // The window stays open: only the old run ends, and then the size and the buttons are set for
  // the new context. `open` brings the window forward afterwards, so the result of the load is not
  // needed.
  function switchContext(window: BrowserWindow, context: PermissionAccessContext, practice: boolean): void {
    endRun('dismissed')
    const run = { window, context, practice }
    current = run
    const { width, height, controls } = LAYOUTS[context]
    window.setContentSize(width, height)
    if (isMac) window.setWindowButtonPosition(controls)
    void load(run)
  }

  function open(context: PermissionAccessContext, accessOptions?: PermissionAccessOptions): void {
    const practice = accessOptions?.practice === true
    if (current === null) {
      openWindow(context, practice)
      return
    }
    const { window } = current
    if (current.context !== context) {
      switchContext(window, context, practice)
    } else if (practice && !current.practice) {
      // The context is the same, so the run continues without an exit and only its page is loaded
      // again. Practice can be switched on this way, but not off.
      current = { ...current, practice }
      void load(current)
    }
    bringForward(window)
  }

  return {
    open,
    offer(context) {
      if (current === null || current.context === context) open(context)
    },
    // `endRun` comes first, so the 'closed' event finds no run to dismiss. Without a run nothing
    // happens.
    finish: () => endRun('completed')?.close(),
    dismiss: () => endRun('dismissed')?.close(),
  }
}
