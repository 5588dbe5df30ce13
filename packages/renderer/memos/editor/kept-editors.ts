import { useEffect, useState } from 'react'
import type { KeptEditor } from '#renderer/editor/use-memo-editor-instance'
import type { MemoEditorModule } from './load-memo-editor'
import type { MemoSaveController } from './memo-save-state'

export type KeptEditors = ReturnType<typeof createKeptEditors>

function createKeptEditors() {
  const editors = new Map<MemoSaveController, KeptEditor & { readonly engine: unknown }>()
  return {
    /** The place for the editor of one memo. Another engine cannot take over the editor of the last. */
    placeFor(controller: MemoSaveController, { MemoEditor: engine }: MemoEditorModule): KeptEditor {
      const existing = editors.get(controller)
      if (existing?.engine === engine) return existing
      existing?.current?.destroy()
      const place = { engine, current: null }
      editors.set(controller, place)
      return place
    },
    destroy(): void {
      for (const place of editors.values()) {
        place.current?.destroy()
        place.current = null
      }
      editors.clear()
    },
  }
}

/** The editors of all memos that were opened on this page, so that the changes of each can be undone until it closes. */
export function useKeptEditors(): KeptEditors {
  const [editors] = useState(createKeptEditors)
  useEffect(() => editors.destroy, [editors])
  return editors
}
