import { getSchema } from '@tiptap/core'
import { DOMSerializer } from '@tiptap/pm/model'
import { createMemoEditorExtensions } from '../extensions/memo-editor-extensions'
import { readMemo } from '../memo-markdown/read-memo'

/** The HTML that copying all of it from the editor gives. */
export function memoToHtml(markdown: string): string {
  const schema = getSchema(createMemoEditorExtensions())
  const { content } = schema.nodeFromJSON(readMemo(markdown))
  // In the page's own document, pictures would load from wherever their addresses point.
  const inert = document.implementation.createHTMLDocument()
  inert.body.append(DOMSerializer.fromSchema(schema).serializeFragment(content, { document: inert }))
  // By this, an editor knows its own text, and keeps each space and empty line.
  inert.body.firstElementChild?.setAttribute('data-pm-slice', '0 0 []')
  return inert.body.innerHTML
}
