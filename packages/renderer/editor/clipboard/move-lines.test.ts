import { Editor } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'
import { expect, test } from 'vitest'
import { createMemoEditorExtensions } from '../extensions/memo-editor-extensions'
import { readMemo } from '../memo-markdown/read-memo'
import { writeMemo } from '../memo-markdown/write-memo'
import { moveLines } from './move-lines'

test.each([
  ['- a\n- b\n  - c\n- d\n\ne', 'a', 'b', '- d\n\ne\n\n- a\n- b\n  - c'],
  ['1. a\n2. b\n3. c\n\n- [ ] e', 'a', 'b', '1. c\n\n- [ ] e\n- [ ] a\n- [ ] b'],
  ['1. a\n2. b\n\n- c\n\ne', 'b', 'c', null],
  ['1. a\n\n> b\n>\n> c\n\ne', 'a', 'b', null],
])('lines that were not selected stay where they are: %j, from %s to %s', (markdown, first, last, moved) => {
  const { view, state } = new Editor({
    element: null,
    extensions: createMemoEditorExtensions(),
    content: readMemo(markdown),
  })
  const { doc, tr } = state
  const startOf = (letter: string) => {
    let start = 0
    doc.descendants(({ text }, position) => {
      if (text === letter) start = position
    })
    return start
  }
  view.dispatch(tr.setSelection(TextSelection.create(doc, startOf(first), startOf(last) + 1)))
  expect(moveLines(view, view.state.doc.resolve(startOf('e') + 1))).toBe(moved !== null)
  expect(writeMemo(view.state.doc.toJSON())).toBe(moved ?? markdown)
})
