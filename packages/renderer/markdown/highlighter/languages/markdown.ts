/*
 * Colours markdown source in two steps. The first walks the lines, marks the fences as `meta` and
 * hands the code between them to the language that the opening fence names. The second runs the
 * patterns for headings, links and other prose over the text that is not yet claimed.
 */
import { closesFence, type Fence, matchOpeningFence } from '../../syntax/block-lines'
import {
  embed,
  type Language,
  type NestedAccess,
  type Rule,
  type TokenRange,
  tokenizeByRules,
} from '../tokenize-by-rules'

const RULES: Rule[] = [
  { className: 'keyword', regex: /^ {0,3}#{1,6}[ \t].*/gm },
  { className: 'string', regex: /`[^`\n]+`/g },
  { className: 'attr', regex: /\[[^[\]\n]*\]\([^()\n]*\)/g },
  { className: 'literal', regex: /\*\*[^*\n]+\*\*/g },
  { className: 'operator', regex: /^[ \t]*([-*+>]|\d+[.)])(?= )/gm, group: 1 },
]

function tokenize(text: string, nested: NestedAccess): TokenRange[] {
  const fenced: TokenRange[][] = []
  const bodies: [start: number, end: number][] = []
  let open: { fence: Fence; bodyStart: number } | null = null
  let start = 0

  function addBody(fence: Fence, bodyStart: number, bodyEnd: number): void {
    bodies.push([bodyStart, bodyEnd])
    // The first word after the fence names the language, so `js title` is read as `js`. Without a
    // word the name is empty.
    fenced.push(embed(nested, fence.info.split(/\s/)[0] ?? '', text, bodyStart, bodyEnd))
  }

  for (const line of text.split('\n')) {
    const end = start + line.length
    // A fence on a last line without a line feed is not opened, since its body would begin beyond
    // the text.
    const fence: Fence | null = open === null && end < text.length ? matchOpeningFence(line) : null
    if (fence !== null) {
      fenced.push([{ start, end, className: 'meta' }])
      open = { fence, bodyStart: end + 1 }
    } else if (open !== null && closesFence(line, open.fence)) {
      addBody(open.fence, open.bodyStart, start)
      fenced.push([{ start, end, className: 'meta' }])
      open = null
    }
    start = end + 1
  }
  // A fence that is not closed takes the rest of the text as its body.
  if (open !== null) addBody(open.fence, open.bodyStart, text.length)

  // The bodies are claimed only to keep the prose rules out of them.
  const claimed = [...fenced.flat(), ...bodies.map(([start, end]) => ({ start, end, className: '' }))]
  return tokenizeByRules(text, RULES, claimed).filter(({ className }) => className !== '')
}

export const markdown: Language = { name: 'markdown', aliases: ['md', 'mdx'], tokenize }
