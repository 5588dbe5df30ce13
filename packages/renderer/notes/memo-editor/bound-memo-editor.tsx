import type { Editor } from '@tiptap/core'
import { useEffect, useLayoutEffect, useState } from 'react'
import { StaticMemoView } from '#renderer/editor/static/static-memo-view'
import { useStore } from '#renderer/foundation/browser/use-store'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { type Point, positionAtPoint, scrollCaretIntoView } from './caret'
import { loadMemoEditor, memoEditorModule } from './load-memo-editor'
import type { MemoSaveController } from './memo-save-state'
import { useSaveSnapshot } from './use-memo-saves'

/** Where the caret goes: to the point, or to the end. A new object moves it again. */
export interface CaretRequest {
  readonly point?: Point
}

interface BoundMemoEditorProps {
  controller: MemoSaveController
  caret: CaretRequest
}

/** The editor of one memo. It saves through the controller, at the latest when it closes. */
export function BoundMemoEditor({ controller, caret }: BoundMemoEditorProps) {
  const loaded = useStore(memoEditorModule)
  // An open memo keeps its editor when another one is chosen.
  const [module, setModule] = useState(loaded)
  if (module === null && loaded !== null) setModule(loaded)
  const { value, textVersion } = useSaveSnapshot(controller)
  const [ready, setReady] = useState<{ editor: Editor; textVersion: number } | null>(null)
  const [firstVersion] = useState(textVersion)

  useEffect(() => {
    loadMemoEditor().catch((error: unknown) => reportActionFailure(error, 'memo-editor-load'))
    return () => void controller.flush()
  }, [controller])

  useLayoutEffect(() => {
    if (module === null || ready === null || ready.editor.isDestroyed) return
    const { editor } = ready
    // The point belongs to the text that was clicked, not to one that replaced it.
    const point = ready.textVersion === firstVersion ? caret.point : undefined
    module.placeCaretAt(editor, point ? positionAtPoint(editor.view, point) : editor.state.doc.content.size)
    scrollCaretIntoView(editor.view)
  }, [module, ready, caret, firstVersion])

  if (module === null) {
    return (
      <div aria-busy="true">
        <StaticMemoView markdown={value.content} />
      </div>
    )
  }
  return (
    <module.MemoEditor
      key={textVersion}
      markdown={value.content}
      onDirty={({ getMarkdown }) => controller.edit(getMarkdown)}
      onEditorReady={(editor) => setReady({ editor, textVersion })}
      onContentError={(error) => reportActionFailure(error, 'memo-content')}
    />
  )
}
