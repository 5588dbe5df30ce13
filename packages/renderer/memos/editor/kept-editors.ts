import { useEffect, useState } from 'react'
import type { KeptEditor } from '#renderer/editor/use-memo-editor-instance'
import { subscribeAccount } from '#renderer/foundation/session/session'
import type { MemoEditorModule } from './load-memo-editor'

interface Place extends KeptEditor {
  readonly engine: unknown
}

export type KeptEditors = ReturnType<typeof createKeptEditors>

const MAX_LEFT = 20

/** The editors of pages that were left, the latest last. Whoever comes back can still undo. */
const left = new Map<string, Place>()

function destroyLeft(key: string): void {
  left.get(key)?.current?.destroy()
  left.delete(key)
}

subscribeAccount(() => {
  for (const key of left.keys()) destroyLeft(key)
})

function createKeptEditors() {
  const editors = new Map<string, Place>()
  return {
    /** The place for the editor of one memo. Another engine cannot take over the editor of the last. */
    placeFor(key: string, { MemoEditor: engine }: MemoEditorModule, readStored: () => string): KeptEditor {
      const existing = editors.get(key) ?? left.get(key)
      left.delete(key)
      if (existing?.engine !== engine) existing?.current?.destroy()
      const place: Place = existing?.engine === engine ? existing : { engine, current: null }
      place.readStored = readStored
      editors.set(key, place)
      return place
    },
    leave(): void {
      for (const [key, place] of editors) {
        destroyLeft(key)
        left.set(key, place)
      }
      editors.clear()
      for (const key of [...left.keys()].slice(0, -MAX_LEFT)) destroyLeft(key)
    },
  }
}

/** The editors of all memos that were opened on this page, so that the changes of each can be undone. */
export function useKeptEditors(): KeptEditors {
  const [editors] = useState(createKeptEditors)
  useEffect(() => editors.leave, [editors])
  return editors
}
