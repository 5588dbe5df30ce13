import type { BrowserWindow } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { platformChannels } from '#shared/ipc/channels'
import { targetKey } from '#shared/ipc/content-target'
import type { ContentWindowLocation, ContentWindowSnapshot, ContentWindowTarget } from '#shared/ipc/content-windows'
import { isLoadFailure } from '../load-failure'
import { isAlive, type LeaveRequests, newLeaveOperation } from './leave-requests'

export const READY_TIMEOUT_MS = 30_000

export interface DetachedWindowsOptions {
  readonly requests: LeaveRequests
  /** Makes and registers the native window. */
  create(target: ContentWindowTarget): BrowserWindow
  load(window: BrowserWindow): Promise<void>
  getAll(): readonly BrowserWindow[]
  getMain(): BrowserWindow | null
  activate(window: BrowserWindow): void
  protectWindow(window: BrowserWindow): void
}

export interface DetachedWindows {
  /** Resolves with the window's id, or null when the main window did not let the content go. */
  open(target: ContentWindowTarget): Promise<string | null>
  /** Brings the target's window to the front, if it has one. */
  focus(target: ContentWindowTarget): Promise<boolean>
  snapshot(window: BrowserWindow): ContentWindowSnapshot
  /** The page of a loading content window has mounted. */
  ready(window: BrowserWindow): void
  dropUnfinished(): void
  dropAll(): void
}

interface Entry {
  readonly target: ContentWindowTarget
  window: BrowserWindow | null
  /** True once the content has moved into the window. */
  active: boolean
  opening: Promise<string | null> | null
  onReady?: () => void
}

/** Keeps at most one window per note or chat, and tells every page where each one is. */
export function createDetachedWindows(options: DetachedWindowsOptions): DetachedWindows {
  const { requests, activate } = options
  const entries = new Map<string, Entry>()

  const isCurrent = (entry: Entry) => entries.get(targetKey(entry.target)) === entry
  const findEntry = (window: BrowserWindow) => [...entries.values()].find((entry) => entry.window === window)

  function locations(): ContentWindowLocation[] {
    return [...entries.values()].flatMap(({ target, window, active }) =>
      active && isAlive(window) ? [{ target, windowId: String(window.id) }] : [],
    )
  }

  function publish(): void {
    const current = locations()
    for (const window of options.getAll()) sendToWindow(window, platformChannels.contentWindows.changed, current)
  }

  function drop(entry: Entry): void {
    if (isCurrent(entry)) entries.delete(targetKey(entry.target))
    if (isAlive(entry.window)) entry.window.destroy()
  }

  function track(entry: Entry, window: BrowserWindow): void {
    entry.window = window
    options.protectWindow(window)
    window.once('closed', () => {
      if (!isCurrent(entry)) return
      entries.delete(targetKey(entry.target))
      publish()
    })
    window.webContents.on('render-process-gone', (_, { reason }) => {
      if (reason !== 'clean-exit' && isAlive(window)) window.destroy()
    })
    window.webContents.on('did-fail-load', (_, code, _description, _url, isMainFrame) => {
      if (isLoadFailure(code, isMainFrame) && isAlive(window)) window.destroy()
    })
  }

  async function loadUntilReady(entry: Entry, window: BrowserWindow): Promise<void> {
    const ready = createDeferred()
    entry.onReady = ready.resolve
    window.once('closed', () => ready.reject(new Error('The window closed')))
    options.load(window).catch(ready.reject)
    const { kind } = await withinBudget(ready.promise, READY_TIMEOUT_MS)
    if (kind !== 'completed') throw new Error('Content window failed to load')
  }

  async function moveIntoWindow(entry: Entry): Promise<string | null> {
    const source = options.getMain()
    const operation = newLeaveOperation({ target: entry.target })
    try {
      if (!(await requests.ask(source, 'prepare', operation)) || !isCurrent(entry)) return null
      const window = options.create(entry.target)
      performance.mark('content-window:native-created')
      track(entry, window)
      await loadUntilReady(entry, window)
      if (!(await requests.acquire([source], operation, { live: () => isCurrent(entry) && isAlive(window) })))
        return null
      entry.active = true
      activate(window)
      return String(window.id)
    } finally {
      if (!entry.active) {
        drop(entry)
        requests.resume(source, operation)
      }
      publish()
    }
  }

  function bringToFront({ active, window }: Entry): boolean {
    if (!active || !isAlive(window)) return false
    activate(window)
    return true
  }

  return {
    async open(target) {
      const known = entries.get(targetKey(target))
      if (known !== undefined) {
        bringToFront(known)
        return known.opening
      }
      const entry: Entry = { target, window: null, active: false, opening: null }
      entries.set(targetKey(target), entry)
      entry.opening = moveIntoWindow(entry)
      return entry.opening
    },
    async focus(target) {
      const entry = entries.get(targetKey(target))
      if (entry === undefined) return false
      // Whoever asked for the window is told when it fails to open.
      await entry.opening?.catch(() => {})
      return bringToFront(entry)
    },
    snapshot: (window) => ({
      windowId: String(window.id),
      target: findEntry(window)?.target ?? null,
      locations: locations(),
    }),
    ready: (window) => findEntry(window)?.onReady?.(),
    dropUnfinished() {
      for (const entry of [...entries.values()]) if (!entry.active) drop(entry)
    },
    dropAll() {
      for (const entry of [...entries.values()]) drop(entry)
      publish()
    },
  }
}
