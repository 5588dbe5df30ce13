import type { ComponentType } from 'react'
import type { placeCaretAt } from '#renderer/editor/editor-selection'
import type { MemoEditorProps } from '#renderer/editor/memo-editor-v2'
import { chosenMemoEngine, memoEngineSetting } from '#renderer/editor/memo-engine'
import type { replaceMemoText } from '#renderer/editor/replace-memo-text'
import { createExternalStore } from '#renderer/foundation/browser/external-store'

export interface MemoEditorModule {
  readonly MemoEditor: ComponentType<MemoEditorProps>
  readonly placeCaretAt: typeof placeCaretAt
  readonly replaceMemoText: typeof replaceMemoText
}

const ENGINES = {
  v2: async () => (await import('#renderer/editor/memo-editor-v2')).MemoEditorV2,
  block: async () => (await import('#renderer/editor/block-editor/block-memo-editor')).BlockMemoEditor,
}

/** Null until the chosen editor's code has loaded. Unlike a lazy component, it then renders without a delay. */
export const memoEditorModule = createExternalStore<MemoEditorModule | null>(null)

memoEngineSetting.subscribe(() => memoEditorModule.set(null))

export async function loadMemoEditor(): Promise<void> {
  if (memoEditorModule.get() !== null) return
  const engine = chosenMemoEngine()
  const [MemoEditor, { placeCaretAt }, { replaceMemoText }] = await Promise.all([
    ENGINES[engine](),
    import('#renderer/editor/editor-selection'),
    import('#renderer/editor/replace-memo-text'),
  ])
  if (engine !== chosenMemoEngine()) return loadMemoEditor()
  if (memoEditorModule.get() === null) memoEditorModule.set({ MemoEditor, placeCaretAt, replaceMemoText })
}
