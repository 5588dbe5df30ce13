import path from 'node:path'
import type { BrowserWindow, Display, Screen } from 'electron'
import { readJsonFile, replaceFileSync } from '#main/lib/json-file'
import type { MainLogger } from '#main/lib/logger'
import { clampBoundsToWorkArea, type Rectangle } from '#shared/geometry/clamp-bounds'

export const MAIN_WINDOW_BOUNDS_KEY = 'main'

const BOUNDS_FILE = 'window-bounds.json'
const SAVE_DEBOUNCE_MS = 500

interface Size {
  readonly width: number
  readonly height: number
}

export interface WindowBoundsOptions {
  /** The user-data folder. */
  readonly directory: string
  readonly screen: Pick<Screen, 'getDisplayMatching' | 'on' | 'off'>
  readonly log: MainLogger
}

export interface WindowBoundsStore {
  /** Where the window was last time, moved into a display that is still there. */
  resolveSavedWindowBounds(key: string, minimum?: Size): Rectangle | null
  /** Remembers the window's bounds and keeps it on a display, until it is closed. */
  trackWindowBounds(window: BrowserWindow, key: string): void
}

function isSavedWindowBounds(value: unknown): value is Rectangle {
  if (typeof value !== 'object' || value === null) return false
  const { x, y, width, height } = value as Partial<Record<keyof Rectangle, unknown>>
  return [x, y, width, height].every(Number.isFinite) && Number(width) > 0 && Number(height) > 0
}

const isNormal = (window: BrowserWindow) =>
  !window.isDestroyed() && !window.isFullScreen() && !window.isMaximized() && !window.isMinimized()

export function createWindowBoundsStore({ directory, screen, log }: WindowBoundsOptions): WindowBoundsStore {
  const file = path.join(directory, BOUNDS_FILE)
  const visibilityChecks = new Set<() => void>()

  function writeSavedWindowBounds(key: string, { x, y, width, height }: Rectangle): void {
    try {
      replaceFileSync(file, JSON.stringify({ ...readJsonFile(file), [key]: { x, y, width, height } }))
    } catch (error) {
      log.warn('window-bounds', 'Failed to persist window bounds', { error: String(error) })
    }
  }

  function resolveSavedWindowBounds(key: string, minimum?: Size): Rectangle | null {
    const saved = readJsonFile(file)[key]
    if (!isSavedWindowBounds(saved)) return null
    try {
      return clampBoundsToWorkArea(saved, screen.getDisplayMatching(saved).workArea, minimum)
    } catch {
      // Without a display to ask, the window opens at its usual size.
      return null
    }
  }

  const checkAll = () => {
    for (const check of visibilityChecks) check()
  }
  const checkAfterMetrics = (_: unknown, __: Display, changed: string[]) => {
    if (changed.includes('workArea') || changed.includes('bounds')) checkAll()
  }

  function watchDisplays(check: () => void): () => void {
    if (visibilityChecks.size === 0) {
      screen.on('display-removed', checkAll)
      screen.on('display-metrics-changed', checkAfterMetrics)
    }
    visibilityChecks.add(check)
    return () => {
      visibilityChecks.delete(check)
      if (visibilityChecks.size > 0) return
      screen.off('display-removed', checkAll)
      screen.off('display-metrics-changed', checkAfterMetrics)
    }
  }

  function trackWindowBounds(window: BrowserWindow, key: string): void {
    let saveTimer: NodeJS.Timeout | undefined
    let owesCheck = false

    const save = () => {
      if (!window.isDestroyed()) writeSavedWindowBounds(key, window.getNormalBounds())
    }
    const saveSoon = () => {
      clearTimeout(saveTimer)
      saveTimer = setTimeout(save, SAVE_DEBOUNCE_MS)
    }
    const saveNow = () => {
      clearTimeout(saveTimer)
      save()
    }

    function keepVisible(): void {
      owesCheck = !isNormal(window)
      if (owesCheck) return
      const bounds = window.getBounds()
      const [width = 0, height = 0] = window.getMinimumSize()
      const target = clampBoundsToWorkArea(bounds, screen.getDisplayMatching(bounds).workArea, { width, height })
      const sides = ['x', 'y', 'width', 'height'] as const
      if (sides.some((side) => target[side] !== bounds[side])) window.setBounds(target)
    }
    const settleCheck = () => {
      if (owesCheck) keepVisible()
    }

    const stopWatching = watchDisplays(keepVisible)
    window.on('move', saveSoon)
    window.on('resize', saveSoon)
    window.on('close', saveNow)
    window.on('restore', settleCheck)
    window.on('leave-full-screen', settleCheck)
    window.on('unmaximize', settleCheck)
    window.once('closed', () => {
      clearTimeout(saveTimer)
      stopWatching()
    })
  }

  return { resolveSavedWindowBounds, trackWindowBounds }
}
