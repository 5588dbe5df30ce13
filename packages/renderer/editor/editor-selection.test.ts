import { getSchema } from '@tiptap/core'
import { expect, test } from 'vitest'
import { findCaret } from './editor-selection'
import { createMemoEditorExtensions } from './extensions/memo-editor-extensions'
import { readMemo } from './memo-markdown/read-memo'

test.each(['---', '![b](/b)', '$$\nb\n$$', '| b | c |\n| --- | --- |\n| d |  |'])(
  'wherever somebody writes beside %j, the words replace nothing and are a line or in one',
  (block) => {
    const inside = (prefix: string) => block.replaceAll('\n', `\n${prefix}`)
    const memo = `a\n\n${block}\n\n${block}\n\n- e\n\n  ${inside('  ')}\n- f\n\n> ${inside('> ')}`
    const doc = getSchema(createMemoEditorExtensions()).nodeFromJSON(readMemo(memo))
    for (let place = 0; place <= doc.content.size; place += 1) {
      const { empty, $from } = findCaret(doc, place)
      const isForLines = $from.parent.contentMatchAt($from.index()).defaultType?.isTextblock
      expect([place, empty, $from.parent.inlineContent || isForLines]).toEqual([place, true, true])
    }
  },
)
