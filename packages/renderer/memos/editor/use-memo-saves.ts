import { useCallback, useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import { useSaveLeaveGuard } from '#renderer/shell/leave/leave-participants'
import type { MemoSaveController, MemoSaveSnapshot } from './memo-save-state'
import type { MemoSaves, ReadServerValue } from './memo-saves'

/** Runs the page's saves while the caller is mounted, and finishes them before the page is left. */
export function useRunningSaves(saves: MemoSaves, readServerValue: ReadServerValue): void {
  useLayoutEffect(() => {
    const listening = new AbortController()
    const { signal } = listening
    const flush = () => void saves.flush()
    window.addEventListener('online', flush, { signal })
    window.addEventListener('pagehide', flush, { signal })
    document.addEventListener('visibilitychange', flush, { signal })
    const stop = saves.start()
    return () => {
      listening.abort()
      stop()
      // The leave guard has normally seen to this, but not every page has one.
      if (saves.holdsWork()) flush()
    }
  }, [saves])

  useLayoutEffect(() => saves.acceptServerValues(readServerValue), [saves, readServerValue])

  const holdsWork = useSyncExternalStore(saves.subscribe, saves.holdsWork)
  useSaveLeaveGuard(holdsWork ? { save: saves.flush, isKept: saves.isWorkKept, discard: saves.discardWork } : null)
}

export function useSaveSnapshot(controller: MemoSaveController): MemoSaveSnapshot {
  return useSyncExternalStore(controller.subscribe, controller.getSnapshot)
}

/** The snapshot of a memo that has been edited or has a draft; undefined for every other. */
export function useOpenMemo(saves: MemoSaves, id: string): MemoSaveSnapshot | undefined {
  return useSyncExternalStore(
    saves.subscribe,
    useCallback(() => saves.find(id)?.getSnapshot(), [saves, id]),
  )
}

export function useUnlistedMemoIds(saves: MemoSaves, activeId?: string): string[] {
  const joined = useSyncExternalStore(saves.subscribe, () => saves.unlistedIds(activeId).join(' '))
  return useMemo(() => joined.split(' ').filter(Boolean), [joined])
}
