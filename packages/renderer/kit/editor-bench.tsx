import '#renderer/ui/styles.css'
import { type AnyExtension, Editor } from '@tiptap/core'
import { TableKit } from '@tiptap/extension-table'
import { StarterKit } from '@tiptap/starter-kit'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { MemoEditorV2 } from '#renderer/editor/memo-editor-v2'
import { readMemo } from '#renderer/editor/memo-markdown/read-memo'
import { StaticMemoView } from '#renderer/editor/static/static-memo-view'
import { generateMarkdown } from '#renderer/markdown/generate-markdown'

// The page behind e2e/editor/editor.bench.ts. The query names what it shows.

const LONG_MEMO = generateMarkdown(100_000)
const ROW = `${'| some words '.repeat(8)}|\n`
const TABLE = `${ROW}${'| --- '.repeat(8)}|\n${ROW.repeat(500)}`
const column = document.body.appendChild(document.createElement('main'))
column.style.width = '720px'

function focusMiddle(editor: Editor): void {
  const { doc } = editor.state
  let position = 0
  doc.descendants((block, offset) => {
    if (block.type.name === 'paragraph' && offset < doc.content.size / 2) position = offset + 1
  })
  editor.commands.focus(position)
}

const showMemo = (markdown: string) =>
  createRoot(column).render(<MemoEditorV2 markdown={markdown} onEditorReady={focusMiddle} />)

function showBareEditor(markdown: string, extensions: AnyExtension[]): void {
  const editorProps = { attributes: { class: 'memo-text' } }
  focusMiddle(new Editor({ element: column, extensions, content: readMemo(markdown), editorProps }))
}

const SCENES: Readonly<Record<string, () => void>> = {
  '?memo': () => showMemo(LONG_MEMO),
  '?bare': () => showBareEditor(LONG_MEMO, [StarterKit]),
  '?table': () => showMemo(TABLE),
  '?bare-table': () => showBareEditor(TABLE, [StarterKit, TableKit]),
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
