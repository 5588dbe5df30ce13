import { Editor } from '@tiptap/core'
import { AllSelection, TextSelection } from '@tiptap/pm/state'
import { CellSelection } from '@tiptap/pm/tables'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { createMemoEditorExtensions } from './extensions/memo-editor-extensions'
import { readMemo } from './memo-markdown/read-memo'
import { writeMemo } from './memo-markdown/write-memo'
import { readSelected, replaceSelected } from './selected-text'

const open = (markdown: string) =>
  new Editor({ element: null, extensions: createMemoEditorExtensions(), content: readMemo(markdown) })

/** Opens the memo with what stands between "‹" and "›" selected. */
function openSelected(marked: string): Editor {
  const editor = open(marked)
  const [from = 0, to = 0] = ['‹', '›'].map((mark) => {
    let place = 0
    editor.state.doc.descendants(({ text = '' }, start) => {
      if (text.includes(mark)) place = start + text.indexOf(mark)
    })
    editor.view.dispatch(editor.state.tr.delete(place, place + 1))
    return place
  })
  editor.commands.setTextSelection({ from, to })
  return editor
}

/** Gives what is selected to the change. Null when the new text has no place there. */
function change(editor: Editor, changeText: (markdown: string) => string, selection = editor.state.selection) {
  const selected = readSelected(editor, selection)
  if (selected === null) return null
  const { tr } = editor.state
  const isReplaced = replaceSelected(editor, tr, selected, changeText(selected.markdown))
  tr.doc.check()
  return isReplaced ? writeMemo(tr.doc.toJSON()) : null
}

const EVERYTHING = `oo [oo o](https://x.y) **oo**

## oo **o** oo

- oo
- oo o
  - oo
  - o
- oo

1. oo

   oo
2. oo

> oo
>
> - oo

| oo | o |
| --- | --: |
| o | oo |

\`\`\`
oo o
\`\`\`

- [ ] oo
- [x] oo

---

oo  
o $x$ oo

$$
x
$$`

test('from wherever to wherever a memo is selected, new words leave all else as it was', () => {
  const editor = open(EVERYTHING)
  const { doc, schema } = editor.state
  expect(writeMemo(doc.toJSON())).toBe(EVERYTHING)
  const place = fc.integer({ min: 1, max: doc.content.size - 1 })
  fc.assert(
    fc.property(place, place, (anchor, head) => {
      const selection = TextSelection.between(doc.resolve(anchor), doc.resolve(head))
      const { tr } = editor.state
      let withoutCode = ''
      doc.nodesBetween(selection.from, selection.to, ({ text = '', marks }, start, parent) => {
        const [from, to] = [Math.max(selection.from, start), Math.min(selection.to, start + text.length)]
        if (from >= to) return
        const selected = text.slice(from - start, to - start)
        tr.replaceWith(from, to, schema.text(selected.replaceAll('o', 'n'), marks))
        if (!parent?.type.spec.code) withoutCode += selected
      })
      const changed = change(editor, (markdown) => markdown.replaceAll('o', 'n'), selection)
      if (changed !== null) expect(changed).toBe(writeMemo(tr.doc.toJSON()))
      else expect(withoutCode.trim()).toBe('')
    }),
    { numRuns: 300 },
  )
})

test.each<[marked: string, selected: string, reply: string, expected: string | null]>([
  ['See‹ [the mil](/a) ›here', '[the mil](/a)', '[the mill](/a)', 'See [the mill](/a) here'],
  ['a ‹2. b› c', '2. b', 'b, 2', 'a b, 2 c'],
  ['# ‹Title›', 'Title', 'Title\n\nMore', '# Title\n\nMore'],
  ['‹Title›', 'Title', '# Title', '# Title'],
  ['Buy ‹tea, milk› today', 'tea, milk', '- tea\n- milk', 'Buy\n\n- tea\n- milk\n\ntoday'],
  ['- a\n- ‹tea, milk›\n- b', 'tea, milk', '- tea\n- milk', '- a\n- tea\n- milk\n- b'],
  ['- a\n- ‹tea\n- milk›\n- b', '- tea\n- milk', 'tea and milk', '- a\n- tea and milk\n- b'],
  ['- ‹tea\n- milk›', '- tea\n- milk', '1. tea\n2. milk', '1. tea\n2. milk'],
  ['> a ‹b\n>\n> c› d', 'b\n\nc', 'b, c', '> a b, c d'],
  ['| ‹a› | b |\n| --- | --- |', 'a', '- a\n- c', null],
  ['- a\n  - ‹b\n- c›', '- \n  - b\n- c', '- b and c', null],
])('in %j, %j becomes %j', (marked, selected, reply, expected) => {
  const editor = openSelected(marked)
  expect(readSelected(editor)?.markdown).toBe(selected)
  expect(change(editor, () => reply)).toBe(expected)
})

test('a formula belongs to the text before it, and can be corrected', () => {
  const editor = open('a\n\n$$\nx + x\n$$\n\n![b](/b.png)')
  const selection = new AllSelection(editor.state.doc)
  expect(readSelected(editor, selection)?.markdown).toBe('a\n\n$$\nx + x\n$$')
  expect(change(editor, (markdown) => markdown.replace('x + x', '2x'), selection)).toBe(
    'a\n\n$$\n2x\n$$\n\n![b](/b.png)',
  )
})

const TABLE = 'x\n\n| a | [b](/u) |\n| --- | --: |\n| c | d<br>d |'

test.each<[from: number, to: number, selected: string, reply: string, expected: string | null]>([
  [1, 3, '| [b](/u) |\n| --- |\n| d<br>d |', '| e |\n|---|\n| f |', 'x\n\n| a | e |\n| --- | --: |\n| c | f |'],
  [1, 3, '| [b](/u) |\n| --- |\n| d<br>d |', 'e', null],
  [2, 2, 'c', 'e', 'x\n\n| a | [b](/u) |\n| --- | --: |\n| e | d<br>d |'],
  [0, 3, TABLE.slice(3), '- a\n- b', 'x\n\n- a\n- b'],
])('of a table, the cells from %i to %i become a new text', (from, to, selected, reply, expected) => {
  const editor = open(TABLE)
  const cells: number[] = []
  editor.state.doc.descendants(({ type }, start) => {
    if (/^table(?:Cell|Header)$/.test(type.name)) cells.push(start)
  })
  const selection = CellSelection.create(editor.state.doc, cells[from] ?? 0, cells[to])
  expect(readSelected(editor, selection)?.markdown).toBe(selected)
  expect(change(editor, () => reply, selection)).toBe(expected)
})
