/*
 * Tests the highlighter from the outside: the tokens of several languages, the rule that tokens
 * add up to their input, and the HTML for numbered lines and decorations. The table writes its
 * expectations in the notation of `classified`, so a wrong class or border shows up as readable
 * text. The property test complements it with broken input that nobody would write by hand.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { codeHighlighter } from './code-highlighter'
import { createMarkdownHighlighter } from './create-code-highlighter'

/**
 * Puts a classed token in angle quotes after its class and leaves a plain one as it is: `let a` in
 * js becomes `‹keyword let› a`.
 */
function classified(code: string, language: string): string {
  return codeHighlighter
    .tokenize(code, language)
    .tokens.map(({ value, className }) => (className ? `‹${className} ${value}›` : value))
    .join('')
}

// The rows hold spots where one construct could pass for another: a `#` or `if` inside a string, a
// `}` inside a string inside a template, a slash in a regex class next to a division, an
// apostrophe in JSX text or a heredoc.
test.each([
  ['unknown', 'if "a"', 'if "a"'],
  [
    'py',
    'def f(): return rb"if # x" # don\'t',
    '‹keyword def› ‹function f›(): ‹keyword return› ‹string rb"if # x"› ‹comment # don\'t›',
  ],
  [
    'js',
    '`a$' + '{b("}")} if` / 2',
    '‹string `a›‹operator $' + '{›‹function b›(‹string "}"›)‹operator }›‹string  if`› / ‹number 2›',
  ],
  ['js', 'x = /"[/]/g // c', 'x = ‹literal /"[/]/g› ‹comment // c›'],
  [
    'tsx',
    'x = <a b="c">it\'s {d < 1}</a>; null',
    'x = <‹tag a› ‹attr b›=‹string "c"›>it\'s {d < ‹number 1›}</‹tag a›>; ‹literal null›',
  ],
  ['html', '<script>let a</SCRIPT><script>let b', '<‹tag script›>‹keyword let› a</‹tag SCRIPT›><‹tag script›>let b'],
  ['vue', '<p :a="b">{{ true }}</p>', '<‹tag p› ‹attr :a›=‹string "b"›>{{ ‹literal true› }}</‹tag p›>'],
  [
    'bash',
    "cat <<EOF # c\nit's\nEOF\necho a#b $X",
    "‹command cat› <<EOF ‹comment # c›\n‹string it's\n›‹meta EOF›\n‹command echo› a#b ‹variable $X›",
  ],
  ['yaml', 'a: |\n  b: 1\nc: 2', '‹attr a›: |\n‹string   b: 1›\n‹attr c›: ‹number 2›'],
  ['md', '```py\nNone\n```', '‹meta ```py›\n‹literal None›\n‹meta ```›'],
])('%s: %j', (language, code, expected) => {
  expect(classified(code, language)).toBe(expected)
})

// The spread string gives single characters and the rest whole openers, so that short samples
// already reach unclosed tags, fences and templates.
test('the tokens of any text spell that text', () => {
  const pieces = fc.constantFrom(
    ...'`\'"\\/*{}<>$#\n a=',
    '${',
    '<a',
    '</a>',
    '<script>',
    '</script>',
    '<<a',
    '```js\n',
    '{{',
    '<%',
  )
  fc.assert(
    fc.property(
      fc.array(pieces, { maxLength: 30 }),
      fc.constantFrom(...codeHighlighter.listLanguages()),
      (parts, language) => {
        const code = parts.join('')
        expect(
          codeHighlighter
            .tokenize(code, language)
            .tokens.map(({ value }) => value)
            .join(''),
        ).toBe(code)
      },
    ),
    { numRuns: 2000 },
  )
})

// The input ends in a line feed, yet two lines come out and not three. `highlightLines` counts
// from 1, like `data-line`.
test('lays out numbered, escaped lines, without one after the last line feed', () => {
  expect(
    createMarkdownHighlighter(codeHighlighter)('<a>\nb\n', 'text', { lineNumbers: true, highlightLines: [2] }),
  ).toBe(
    '<span class="th-line" data-line="1">&lt;a&gt;</span>\n<span class="th-line th-line--highlighted" data-line="2">b</span>\n',
  )
})

// Offsets count from 0 and the end is exclusive: 1 to 4 of `if ab` covers `f a`. The keyword is
// cut after `i`, and the decoration is opened once for each token it touches.
test('a range decoration splits the tokens that it crosses', () => {
  expect(
    codeHighlighter.highlightToHtml('if ab', 'js', { decorations: [{ range: [1, 4], className: 'm' }] }),
  ).toContain(
    '<span class="th-token th-keyword">i</span><span class="th-decoration m"><span class="th-token th-keyword">f</span></span><span class="th-decoration m"> a</span>b',
  )
})
