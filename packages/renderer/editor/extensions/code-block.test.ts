import { Editor } from '@tiptap/core'
import { expect, test } from 'vitest'
import { readMemo } from '../memo-markdown/read-memo'
import { writeMemo } from '../memo-markdown/write-memo'
import { indentLines } from './code-block'
import { createMemoEditorExtensions } from './memo-editor-extensions'

test.each([
  ['a $x^2$  \n[![b](c.png)](https://d.example)', '```\na🎉 $x^2$\n![b](c.png)\n```'],
  ['- a $x^2$', '```\na🎉 $x^2$\n```'],
  ['| a $x^2$ |\n| --- |', '| a🎉 $x^2$ |\n| --- |'],
])('turning %j into code keeps emoji, formulas and images', (before, after) => {
  const editor = new Editor({ element: null, extensions: createMemoEditorExtensions(), content: readMemo(before) })
  const afterFirstLetter = editor.state.selection.from + 1
  editor.commands.insertContentAt(afterFirstLetter, { type: 'emoji', attrs: { name: 'tada', emoji: '🎉' } })
  editor.commands.toggleCodeBlock()
  expect(writeMemo(editor.getJSON())).toBe(after)
})

const TABS = 'if x:\n\ta = 1\n\n\tb = 2\nc = 3'
const SPACES = 'if x:\n    a = 1\nc = 3'

test.each([
  ['a', 'c', false, TABS, 'if x:\n\t\ta = 1\n\n\t\tb = 2\nc = 3'],
  ['a', 'c', true, TABS, 'if x:\na = 1\n\nb = 2\nc = 3'],
  ['c', 'c', false, TABS, 'if x:\n\ta = 1\n\n\tb = 2\n\tc = 3'],
  ['c', 'c', false, SPACES, 'if x:\n    a = 1\n    c = 3'],
  ['a', 'c', true, SPACES, 'if x:\na = 1\nc = 3'],
  ['a', 'a', false, 'a\nb', '  a\nb'],
])('from “%s” to “%s”, Tab moves whole lines of code (back: %s)', (from, to, isBack, before, after) => {
  const content = readMemo(`\`\`\`\n${before}\n\`\`\``)
  const editor = new Editor({ element: null, extensions: createMemoEditorExtensions(), content })
  editor.commands.setTextSelection({ from: before.indexOf(from) + 1, to: before.indexOf(to) + 1 })
  indentLines(editor, isBack)
  expect(editor.state.doc.firstChild?.textContent).toBe(after)
})
