import { Editor } from '@tiptap/core'
import { expect, test } from 'vitest'
import { readMemo } from '../memo-markdown/read-memo'
import { writeMemo } from '../memo-markdown/write-memo'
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
