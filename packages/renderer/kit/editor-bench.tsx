import '#renderer/ui/styles.css'
import { Editor } from '@tiptap/core'
import { StarterKit } from '@tiptap/starter-kit'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { MemoEditorV2 } from '#renderer/editor/memo-editor-v2'
import { readMemo } from '#renderer/editor/memo-markdown/read-memo'
import { StaticMemoView } from '#renderer/editor/static/static-memo-view'
import { generateMarkdown } from '#renderer/markdown/generate-markdown'

// The page behind e2e/editor/editor.bench.ts. The query names what it shows.

const LONG_MEMO = generateMarkdown(100_000)
const column = document.body.appendChild(document.createElement('main'))
column.style.width = '720px'

function focusMiddle(editor: Editor): void {
  const { doc } = editor.state
  let position = 0
  doc.forEach((block, offset) => {
    if (block.type.name === 'paragraph' && offset < doc.content.size / 2) position = offset + 1
  })
  editor.commands.focus(position)
}

const SCENES: Readonly<Record<string, () => void>> = {
  '?memo': () => createRoot(column).render(<MemoEditorV2 markdown={LONG_MEMO} onEditorReady={focusMiddle} />),
  '?bare': () => {
    const editorProps = { attributes: { class: 'memo-text' } }
    focusMiddle(new Editor({ element: column, extensions: [StarterKit], content: readMemo(LONG_MEMO), editorProps }))
  },
  '?static': () => {
    const blocks = LONG_MEMO.split('\n\n')
    const memos = Array.from(
      { length: 200 },
      (_, index) => `${blocks.slice(index * 2, index * 2 + 2).join('\n\n')}\n\n${index}`,
    )
    const start = performance.now()
    flushSync(() =>
      createRoot(column).render(memos.map((markdown) => <StaticMemoView key={markdown} markdown={markdown} />)),
    )
    column.dataset.elapsedMs = String(performance.now() - start)
  },
}

SCENES[location.search]?.()
