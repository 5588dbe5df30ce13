/*
 * Checks the memo reader and writer against each other and against the editor's schema. Documents
 * are put together with small node helpers and passed through inEditor, so that both sides of a
 * comparison have the form the editor holds. Tables of cases cover exact markdown in both
 * directions, writing alone, reading alone and sources that a save must not alter. A property test
 * at the end applies the round trip to random documents.
 */
import { getSchema } from '@tiptap/core'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { createMemoEditorExtensions } from '../extensions/memo-editor-extensions'
import { createNode, type MemoNode, textOf } from './memo-document'
import { readMemo } from './read-memo'
import { writeMemo } from './write-memo'

const schema = getSchema(createMemoEditorExtensions())

const text = (value: string, ...marks: string[]): MemoNode => ({
  type: 'text',
  text: value,
  marks: marks.map((type) => ({ type })),
})
/**
 * A bare string stands for text without marks, which keeps the cases below short.
 */
const toInline = (part: MemoNode | string) => (typeof part === 'string' ? text(part) : part)
/**
 * Without arguments this is an empty paragraph, the form that extra blank lines take.
 */
const p = (...parts: (MemoNode | string)[]) => createNode('paragraph', parts.map(toInline))
const node = (type: string, ...content: MemoNode[]) => createNode(type, content)
/**
 * An empty value gives no text node at all, because ProseMirror does not allow empty ones.
 */
const code = (value: string, language: string | null = null) =>
  createNode('codeBlock', value ? [text(value)] : [], { language })
/**
 * Each item is an array of blocks, so that a nested list can follow the item's paragraph.
 */
const list = (type: string, ...items: MemoNode[][]) =>
  createNode(
    type,
    items.map((content) => createNode('listItem', content)),
  )
const task = (checked: boolean, ...content: MemoNode[]) => createNode('taskItem', content, { checked })
const link = (label: string, href: string): MemoNode => ({
  type: 'text',
  text: label,
  marks: [{ type: 'link', attrs: { href } }],
})
const br = { type: 'hardBreak' }

/** The document as the editor holds it. It throws when the schema does not allow it. */
function inEditor(doc: MemoNode): MemoNode {
  // nodeFromJSON fills in default attributes but does not test the content against the schema's
  // rules. That takes the call to check().
  const built = schema.nodeFromJSON(doc)
  built.check()
  return built.toJSON()
}

// Each markdown here is exactly what the writer gives for the blocks, and reading it must give the
// same blocks back. Some rows show where an escape is not needed: "####### a" has one sign too
// many for a heading, and "1234567890." one digit too many for a list number, so both stay bare,
// while six signs and nine digits need a backslash.
test.each<[markdown: string, ...blocks: MemoNode[]]>([
  ['\\###### a\n\n####### a\n\n\\- a\n\n\\---\n\n\\> a', p('###### a'), p('####### a'), p('- a'), p('---'), p('> a')],
  ['1\\. a\n\n123456789\\. a\n\n1234567890. a', p('1. a'), p('123456789. a'), p('1234567890. a')],
  ['\\$5 and \\$10', p('$5 and $10')],
  ['5$`-10`$', p('5', { type: 'inlineMath', attrs: { latex: '-10' } })],
  ['````\n```\n&copy; &amp;lt; &nbsp;\n````', code('```\n&copy; &amp;lt; &nbsp;')],
  ['**加粗：**中文', p(text('加粗：', 'bold'), '中文')],
  ['<strong>a:</strong>b', p(text('a:', 'bold'), 'b')],
  [
    '1. a\n   1. b\n\n      ```js\n      \tx\n      ```',
    list('orderedList', [p('a'), list('orderedList', [p('b'), code('\tx', 'js')])]),
  ],
  ['\\<div> a < b & c &amp;lt; [^1]', p('<div> a < b & c &lt; [^1]')],
  ['&#32;&#32;a\n\n&#9;b \n\n　c', p('  a'), p('\tb '), p('　c')],
  ['a\n\n\n\nb', p('a'), p(), p('b')],
  ['`https://a.example`', p(text('https://a.example', 'code'))],
  ['<br>a  \n<br>b<br>', p(br, 'a', br, br, 'b', br)],
  [
    '- [x] a\n- [ ] b\n  - [ ] c',
    node('taskList', task(true, p('a')), task(false, p('b'), node('taskList', task(false, p('c'))))),
  ],
  ['- a\n\n* b', list('bulletList', [p('a')]), list('bulletList', [p('b')])],
  [
    '#my_tag C++ and C++ https://a.example/b_c?d=1&e',
    p('#my_tag C++ and C++ ', link('https://a.example/b_c?d=1&e', 'https://a.example/b_c?d=1&e')),
  ],
  [
    '<strong>http\\://a.b</strong> c:// \\[http\\://a.b\\]',
    p(
      ...[text('http', 'bold'), text(':', 'bold', 'unlinked'), text('//a.b', 'bold')],
      ...[' c:// [http', text(':', 'unlinked'), '//a.b]'],
    ),
  ],
  [
    '$x^2$&#53;\n\n$a+bc$&#121;\n\n$$\na\nb\n$$',
    p({ type: 'inlineMath', attrs: { latex: 'x^2' } }, '5'),
    p({ type: 'inlineMath', attrs: { latex: 'a+bc' } }, 'y'),
    { type: 'blockMath', attrs: { latex: 'a\nb' } },
  ],
  [
    '| a\\|b |\n| --- |\n| `c\\|`<br>d |',
    node(
      'table',
      node('tableRow', node('tableHeader', p('a|b'))),
      node('tableRow', node('tableCell', p(text('c|', 'code'), br, 'd'))),
    ),
  ],
])('saves %j and loads the same document', (markdown, ...blocks) => {
  const doc = inEditor(node('doc', ...blocks))
  expect(writeMemo(doc)).toBe(markdown)
  expect(inEditor(readMemo(markdown))).toEqual(doc)
})

// In these cases the writer drops or replaces something, such as an image that has no source yet,
// so the markdown does not lead back to the same document and only the writing is checked.
test.each<[string, MemoNode[], string]>([
  ['an emoji as its character', [p({ type: 'emoji', attrs: { name: 'smile', emoji: '😄' } })], '😄'],
  ['a non-breaking space as a plain one', [p('a\u00A0b'), code('c\u00A0d')], 'a b\n\n```\nc d\n```'],
  ['no image without a source', [p('a'), { type: 'image', attrs: { uploadId: 'u' } }, p('b')], 'a\n\nb'],
  ['nothing for empty lines alone', [p(), p()], ''],
  ['a space outside its bold word', [p(text('a ', 'bold'), 'b')], '**a** b'],
  ['no link that runs script', [p(link('a', 'java\tscript:alert(1)'))], 'a'],
])('writes %s', (_, blocks, markdown) => {
  expect(writeMemo(inEditor(node('doc', ...blocks)))).toBe(markdown)
})

// These sources may use spellings that the writer would not choose, such as a "~~~" fence, so only
// the reading is checked. Of the two link definitions, the one for "d" is used and vanishes, while
// the one for "f" stays as text. The last case is nested too deeply, which makes each line a plain
// paragraph and leaves the asterisks around "a" as they are.
test.each<[markdown: string, ...blocks: MemoNode[]]>([
  ['', p()],
  ['<div>a</div> b[^1]\n\n[^1]: note', p('<div>a</div> b[^1]'), p('[^1]: note')],
  ['&amp;lt; &lt; &NBSP;&#x41; `&lt;`', p('&lt; <  A ', text('&lt;', 'code'))],
  ['~~~\n```\n~~~~', code('```')],
  ['```\na\n    ```\nb\n```', code('a\n    ```\nb')],
  ['<ida@a.example>', p(link('ida@a.example', 'mailto:ida@a.example'))],
  ['one\r\ntwo', p('one', br, 'two')],
  ['a\n\n\nb', p('a'), p('b')],
  ['- - a', list('bulletList', [p(), list('bulletList', [p('a')])])],
  [
    '****a**** [b](javascript:alert(1)) [c][d]\n\n[d]: /e\n[f]: /g',
    p(text('a', 'bold'), ' b ', link('c', '/e')),
    p('[f]: /g'),
  ],
  ['a ![b](/c.png) d', p('a '), { type: 'image', attrs: { src: '/c.png', alt: 'b' } }, p(' d')],
  [`${'>'.repeat(8000)} **a**\nb`, p(`${'>'.repeat(8000)} **a**`), p('b')],
])('reads text written elsewhere, case %#', (markdown, ...blocks) => {
  // The expected blocks pass through inEditor as well, so they may leave out attributes that have
  // a default.
  expect(inEditor(readMemo(markdown))).toEqual(inEditor(node('doc', ...blocks)))
})

// Images inside a link, a heading or a cell stay in their line, and a footnote stays text. Opening
// and saving such a memo must not rewrite it.
test.each([
  '[![build](/a.svg "Build")](https://a.example) [![b](/b.svg)](/b) text',
  '# Title ![a](data:image/png;base64,AAAA)',
  '| [![a](/a.png)](/a) |\n| --- |\n| ![b](/b.png) c |',
  'a[^1]\n\n[^1]: note',
])('a save leaves %j as it was written elsewhere', (markdown) => {
  expect(writeMemo(inEditor(readMemo(markdown)))).toBe(markdown)
})

/**
 * Characters and short sequences that mean something in markdown. Joined at random, they often
 * give half-finished or overlapping syntax, which the writer has to escape. Spreading a string
 * goes by code point, so the emoji stays in one piece.
 */
const PIECES = [
  ...'ab1 \t*_`~$#>-+=|:.!()[]<&\\"中：。😄',
  '  ',
  '**',
  '++',
  '```',
  '---',
  '1. ',
  '&amp;',
  '&#32;',
  '<br>',
  '<b>',
  '[x] ',
  '[^1]',
  'http://a.b',
]
const anyText = fc.array(fc.constantFrom(...PIECES), { minLength: 1, maxLength: 6 }).map((pieces) => pieces.join(''))
// A space at the edge of a mark loses the mark, which the cases above cover.
const word = anyText.map((value) => value.trim() || 'a')
/**
 * Up to four lines, some of them empty, for the blocks whose content is kept line by line: code
 * and display math.
 */
const anyLines = fc.array(fc.oneof(anyText, fc.constant('')), { maxLength: 4 }).map((lines) => lines.join('\n'))
/**
 * The address of a link is any word, so markdown characters inside an address are covered too. A
 * null from the option means no link, and the subset of the other marks can be empty.
 */
const anyMarks = fc
  .tuple(fc.option(word, { freq: 2 }), fc.subarray(['bold', 'code', 'italic', 'strike', 'underline']))
  .map(([href, types]) => [
    ...(href === null ? [] : [{ type: 'link', attrs: { href } }]),
    ...types.map((type) => ({ type })),
  ])
const anyInline = fc.array(
  fc.oneof(
    anyText.map((value) => text(value)),
    fc.tuple(word, anyMarks).map(([value, marks]) => ({ type: 'text', text: value, marks })),
    fc.oneof(
      fc.constant(br),
      word.map((latex) => ({ type: 'inlineMath', attrs: { latex } })),
    ),
  ),
  { minLength: 1, maxLength: 5 },
)
const anyParagraph = anyInline.map((content) => createNode('paragraph', content))
/**
 * Each row has two cells, so the header and the body of a table are equally wide.
 */
const anyRow = (type: string) =>
  fc.tuple(anyParagraph, anyParagraph).map((cells) => node('tableRow', ...cells.map((cell) => node(type, cell))))

/**
 * The generators refer to one another through tie. At the maximum depth oneof falls back to its
 * first choice, so the paragraph has to stay first for the nesting to end. Each item begins with a
 * paragraph, as the reader would give it. Math with a line of "$$" alone is left out, because that
 * line would close the block early. List numbers start from 0 to 11, which covers markers of one
 * and two digits, and only the first task of a list is checked.
 */
const { blocks: anyBlocks } = fc.letrec<{ blocks: MemoNode[]; block: MemoNode; items: MemoNode[][] }>((tie) => ({
  blocks: fc.array(tie('block'), { minLength: 1, maxLength: 3 }),
  items: fc.array(
    fc.oneof(
      fc.constant<MemoNode[]>([p()]),
      anyParagraph.map((paragraph) => [paragraph]),
      fc.tuple(anyParagraph, tie('blocks')).map(([first, rest]) => [first, ...rest]),
    ),
    { minLength: 1, maxLength: 2 },
  ),
  block: fc.oneof(
    { maxDepth: 3 },
    anyParagraph,
    anyInline.map((content) => createNode('heading', content, { level: 2 })),
    anyLines.map((value) => code(value)),
    anyLines.filter((latex) => !/^\s*\$\$\s*$/m.test(latex)).map((latex) => ({ type: 'blockMath', attrs: { latex } })),
    fc.constant({ type: 'horizontalRule' }),
    fc.record({ src: word, alt: word, title: word }).map((attrs) => ({ type: 'image', attrs })),
    fc.tuple(anyRow('tableHeader'), anyRow('tableCell')).map((rows) => node('table', ...rows)),
    tie('blocks').map((content) => node('blockquote', ...content)),
    tie('items').map((items) => list('bulletList', ...items)),
    fc
      .tuple(tie('items'), fc.nat(11))
      .map(([items, start]) => ({ ...list('orderedList', ...items), attrs: { start } })),
    tie('items').map((items) => node('taskList', ...items.map((content, index) => task(index === 0, ...content)))),
  ),
}))

test('random documents come back with the same text and, but for bare addresses that become links, the same formatting', () => {
  fc.assert(
    fc.property(anyBlocks, (blocks) => {
      // Throws if a generator gives a document that the schema forbids, so a mistake in the
      // generators shows up here and not as a failed comparison.
      const doc = inEditor(node('doc', ...blocks))
      const markdown = writeMemo(doc)
      const loaded = inEditor(readMemo(markdown))
      // The text has to match in every case, also where a new link rules out the full comparison
      // on the next line.
      expect(textOf(loaded)).toBe(textOf(doc))
      if (!textOf(doc).includes('http://')) expect(loaded).toEqual(doc)
      // Saving what was loaded must give the same markdown again, so a memo does not change from
      // one save to the next.
      expect(writeMemo(loaded)).toBe(markdown)
    }),
    { numRuns: 1000 },
  )
})
