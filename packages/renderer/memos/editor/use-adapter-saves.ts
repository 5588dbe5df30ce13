import { useCallback, useState } from 'react'
import type { TimelineEntry } from '#renderer/data/notes/model/note'
import { createAdapterSaveController, type MemoEditorInputAdapter } from './adapter-save-controller'
import { createMemoSaves, type MemoSaves } from './memo-saves'
import { useRunningSaves } from './use-memo-saves'

/** The saves of memos that an adapter keeps. The first adapter is used for as long as the caller is mounted. */
export function useAdapterSaves(adapter: MemoEditorInputAdapter, entries: readonly TimelineEntry[]): MemoSaves {
  const readValue = useCallback(
    (id: string) => {
      const entry = entries.find((candidate) => candidate.id === id)
      return entry === undefined ? null : { content: entry.content, color: entry.color }
    },
    [entries],
  )
  const [saves] = useState(() =>
    createMemoSaves(
      { createController: (memoId, memo) => createAdapterSaveController({ adapter, memoId, ...memo }) },
      readValue,
    ),
  )
  useRunningSaves(saves, readValue)
  return saves
}
