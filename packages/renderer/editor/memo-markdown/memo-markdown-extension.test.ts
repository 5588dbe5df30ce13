/*
 * Checks that edits deep inside a list and a table show up in the markdown, even though an earlier
 * getMarkdown call has already stored the JSON of the surrounding nodes.
 */
import { Editor } from '@tiptap/core'
import { expect, test } from 'vitest'
import { createMemoEditorExtensions } from '../extensions/memo-editor-extensions'

test('what is typed into a cell or a nested item is in the markdown', () => {
  const content = '- a\n  - b\n\n| c | d |\n| --- | --- |\n| e | f |'
  const editor = new Editor({
    element: null,
    extensions: createMemoEditorExtensions(),
    content,
    contentType: 'markdown',
  })
  expect(editor.getMarkdown()).toBe(content)
  for (const letter of ['b', 'f']) {
    const { doc, tr } = editor.state
    doc.descendants(({ text }, position) => {
      // A one-letter text node ends at position + 1, so the mark lands right behind the letter.
      if (text === letter) tr.insertText('!', position + 1)
    })
    editor.view.dispatch(tr)
    expect(editor.getMarkdown()).toContain(`${letter}!`)
  }
  expect(editor.getMarkdown()).toBe('- a\n  - b!\n\n| c | d |\n| --- | --- |\n| e | f! |')
})
