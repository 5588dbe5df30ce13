import type { placeCaretAt } from '#renderer/editor/editor-selection'
import type { MemoEditorV2 } from '#renderer/editor/memo-editor-v2'
import { createExternalStore } from '#renderer/foundation/browser/external-store'

export interface MemoEditorModule {
  readonly MemoEditorV2: typeof MemoEditorV2
  readonly placeCaretAt: typeof placeCaretAt
}

/** Null until the editor's code has loaded. Unlike a lazy component, it then renders without a delay. */
export const memoEditorModule = createExternalStore<MemoEditorModule | null>(null)

export async function loadMemoEditor(): Promise<void> {
  if (memoEditorModule.get() !== null) return
  const [{ MemoEditorV2 }, { placeCaretAt }] = await Promise.all([
    import('#renderer/editor/memo-editor-v2'),
    import('#renderer/editor/editor-selection'),
  ])
  if (memoEditorModule.get() === null) memoEditorModule.set({ MemoEditorV2, placeCaretAt })
}
