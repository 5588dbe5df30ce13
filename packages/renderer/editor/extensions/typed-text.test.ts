import { Editor } from '@tiptap/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { readMemo } from '../memo-markdown/read-memo'
import { writeMemo } from '../memo-markdown/write-memo'
import { joinListsAroundCaret } from './join-lists'
import { createMemoEditorExtensions } from './memo-editor-extensions'

// The bindings of keys depend on the system.
beforeEach(() => void vi.stubGlobal('navigator', { platform: '', userAgent: '' }))

/** An editor without a page. A bar in the text is its caret. */
function openEditor(markdown: string): Editor {
  const editor = new Editor({ element: null, extensions: createMemoEditorExtensions(), content: readMemo(markdown) })
  editor.view.updateState(editor.state.reconfigure({ plugins: editor.extensionManager.plugins }))
  editor.state.doc.descendants(({ text }, position) => {
    const caret = position + (text?.indexOf('|') ?? Number.NaN)
    if (caret >= position)
      editor
        .chain()
        .deleteRange({ from: caret, to: caret + 1 })
        .setTextSelection(caret)
        .run()
  })
  return editor
}

const KEYS: Readonly<Record<string, string>> = { '\n': 'Enter', '\b': 'Backspace' }

/** Offers each key to the plugins, as a page does. */
function type({ view }: Editor, keys: string): void {
  for (const character of keys) {
    const { plugins, selection, tr } = view.state
    const event = { key: KEYS[character] } as KeyboardEvent
    const isTaken = plugins.some((plugin) =>
      event.key
        ? plugin.props.handleKeyDown?.call(plugin, view, event)
        : plugin.props.handleTextInput?.call(plugin, view, selection.from, selection.to, character, () => tr),
    )
    if (isTaken) continue
    if (character === '\b') view.dispatch(tr.delete(selection.from - 1, selection.from))
    else view.dispatch(tr.insertText(character))
  }
}

const textOf = (editor: Editor) => writeMemo(editor.getJSON())

function typeInto(markdown: string, keys: string): string {
  const editor = openEditor(markdown)
  type(editor, keys)
  return textOf(editor)
}

/** Lines as they are saved when nothing in them is formatting. */
const asText = (line: string) =>
  writeMemo({ type: 'doc', content: [{ type: 'paragraph', content: [{ type: 'text', text: line }] }] })

test.each([
  // A sign inside a word, or beside a space, encloses nothing.
  '2 *5 = 10 and 3*5',
  '5 * 3 * 2 and 2 ** 8 ** 2',
  '3 *4는 12, 2*6은 12',
  'int *p, *q; f(*args, **kwargs)',
  'rm *.log *.tmp **/*.ts',
  '_id to user_id, _, x = f(_)',
  'def __init__(self): __main__',
  '~5 Minuten, ~10 Leute, ~~/old',
  'Max`s Auto, Lisa`s Rad',
  "d`accord, l`ami et l`eau d'Évian",
  'handlers[e.type](e), map[string](int)',
  'Name: ___ Ort: _____',
  // A mark of a block is one only with its space, and alone in front of the text.
  '1.',
  '-',
  '#',
  '>',
  '[]',
  '3. Mai',
  '1848. In spring',
  '#tag, #12 und C#',
  '-5 °C',
  '--',
  '--------------------',
  '----- Original Message -----',
  '* * *',
  '>5 Jahre',
  // Prices, variables and cells are no formulas.
  '$5 and $10',
  '5$ oder 10$',
  '=SUM($A$1;$B$2)',
  '=IF($A$1>5,$B$1,"no")',
  '$(date)$(hostname) > $HOME/bin:$PATH',
  'from c$\\x to d$\\x',
  // What other programs write between angle brackets.
  '<!-- Kommentar --> <?php echo 1 ?> a < b',
])('%j stays as it is typed', (line) => {
  expect(typeInto('', `${line}\nnext`)).toBe(`${asText(line)}\n\nnext`)
  expect(readMemo(asText(line)).content?.[0]?.content).toEqual([{ type: 'text', text: line }])
})

test.each([
  ['**fett** und *kursiv*, _auch_ ~~alt~~', '**fett** und *kursiv*, *auch* ~~alt~~'],
  ['**Achtung!** *(„Été“)* **5 €**', '**Achtung!** *(„Été“)* **5 €**'],
  // East Asian words go on behind a sign.
  ['**서울**에서 **重点**内容 *API*です', '**서울**에서 **重点**内容 *API*です'],
  ['run `npm ci`, `git`s 用`a_b`吗', 'run `npm ci`, `git`s 用`a_b`吗'],
  ['`cp __init__.py *.txt *.md` now', '`cp __init__.py *.txt *.md` now'],
  ['这是[链接](https://a.de), [hier](https://b.de)', '这是[链接](https://a.de), [hier](https://b.de)'],
  ['mit $x^2$ und $a$-mal', 'mit $x^2$ und $a$-mal'],
  ['# Titel\nText', '# Titel\n\nText'],
  ['> Zitat', '> Zitat'],
  ['**1.** Erstens', '**1.** Erstens'],
  ['`#` ist ein Kreuz', '`#` ist ein Kreuz'],
  ['+ eins\nzwei\n\nText', '- eins\n- zwei\n\nText'],
  ['1. eins\n2. zwei\n5. Mai', '1. eins\n2. zwei\n3. 5\\. Mai'],
  ['oben\n---\nunten', 'oben\n\n---\n\nunten'],
  ['```js\na\n\nb\n```\nText', '```js\na\n\nb\n```\n\nText'],
  ['[] tun\n- [x] getan\n[ ] mehr', '- [ ] tun\n- [x] getan\n- [ ] mehr'],
  ['- [x] getan\nmehr', '- [x] getan\n- [ ] mehr'],
  ['- eins\n- [ ] tun', '- eins\n\n- [ ] tun'],
  ['- eins\n* * *\nText', '- eins\n\n\\* \\* \\*\n\nText'],
  // A list has written the next mark already. One that may say something stays.
  ['- eins\n- zwei', '- eins\n- zwei'],
  ['+ near\n- loud', '- near\n- \\- loud'],
  ['- - 5 °C\n- 3 °C', '- \\- 5 °C\n- \\- 3 °C'],
  ['1. Year\n2. 2. Term', '1. Year\n2. 2\\. Term'],
  ['- Rent\n-\nTax', '- Rent\n- \\-\n- Tax'],
  ['1. Salt\n2. Bread\n\nand\n3. Water', '1. Salt\n2. Bread\n\nand\n\n3. Water'],
  ['1. Salt\n2. Bread\n\nand\n4. Water', '1. Salt\n2. Bread\n\nand\n\n4\\. Water'],
])('%j is saved as %j', (keys, markdown) => {
  expect(typeInto('', keys)).toBe(markdown)
})

test.each([
  ['2 *4 and 3|5', '*', '2 \\*4 and 3\\*5'],
  ['a *b|에서', '*', 'a *b*에서'],
  ['rock `n roll, Tom|s', '`', 'rock \\`n roll, Tom\\`s'],
  ['1. Year\n2. |Term', '2. ', '1. Year\n2. 2\\. Term'],
  ['- Salt|\n- Bread', '\n- Water', '- Salt\n- Water\n- Bread'],
  ['---|x', '\n', '---\n\nx'],
])('into %j, %j is typed as %j', (markdown, keys, expected) => {
  expect(typeInto(markdown, keys)).toBe(expected)
})

test.each([
  ['# ', '\\#'],
  ['1. ', '1\\.'],
  ['a **b**', 'a \\*\\*b\\*\\*'],
  ['$x$', '\\$x\\$'],
  ['- a\n- [x] ', '- a\n- \\[x]'],
])('one Backspace gives back the signs of %j', (keys, signs) => {
  expect(typeInto('', `${keys}\b`).trimEnd()).toBe(signs)
})

test.each([
  ['1. Salt\n2. Oil\n\n|\n\n3. Water', '1. Salt\n2. Oil\n3. Water'],
  ['2. Salt\n\n|\n\n1. Water', '2. Salt\n3. Water'],
  // Dates stay what they are.
  ['3. May\n\n|\n\n5. May', '3. May\n\n5) May'],
])('without the empty line in it, %j is %j', (before, after) => {
  const { state, view } = openEditor(before)
  joinListsAroundCaret(state, view.dispatch)
  expect(writeMemo(view.state.doc.toJSON())).toBe(after)
})

test('an undo after a letter that showed the signs to be text leaves them', () => {
  const editor = openEditor('')
  type(editor, 'the _id_n')
  editor.commands.undo()
  expect(textOf(editor)).toBe('the \\_id\\_')
  editor.commands.redo()
  expect(textOf(editor)).toBe('the \\_id_n')
})
