import { type AgentBlock, type AssistantPart, hasVisibleContent } from './agent-blocks'
import { parseCard, parseTodoBlockBody, type SplitMode } from './reply-cards'

const OPENING = /^ {0,3}(:{3,}|`{3,}|~{3,})([^\n`]*)$/gm
const CARD_KINDS = ['note', 'chat', 'web', 'schedule', 'file', 'image', 'todo', 'image-generate']
const UNFINISHED_OPENING = /^:+[\w-]*$/

interface Fence {
  readonly marker: string
  readonly name: string
  readonly content: string
  readonly isClosed: boolean
}

type Piece = AssistantPart | { readonly kind: 'image-generate' }

/** Splits reply text into prose and the cards that are fenced in it. Blank text gives no block. */
export function splitFencedBlocks(reply: string, mode: SplitMode = 'final'): AgentBlock[] {
  const lastLineStart = reply.lastIndexOf('\n') + 1
  const lastLine = reply.slice(lastLineStart)
  const text = mode === 'streaming' && UNFINISHED_OPENING.test(lastLine) ? reply.slice(0, lastLineStart) : reply
  const pieces: Piece[] = []
  const opening = new RegExp(OPENING)
  let proseStart = 0

  for (let match = opening.exec(text); match !== null; match = opening.exec(text)) {
    const [, marker = '', info = ''] = match
    const name = info.trim()
    if (marker.startsWith(':') && !CARD_KINDS.includes(name)) continue
    const closing = new RegExp(`^ {0,3}${marker}+[ \\t]*$`, 'gm')
    closing.lastIndex = opening.lastIndex
    const close = closing.exec(text)
    const content = text.slice(opening.lastIndex + 1, close?.index)
    // Also skips an ordinary code block: a card that is quoted in it stays text.
    opening.lastIndex = close === null ? text.length : closing.lastIndex
    const card = readFence({ marker, name, content, isClosed: close !== null }, mode)
    if (card === 'text') continue
    pieces.push({ kind: 'text', markdown: text.slice(proseStart, match.index) }, ...card)
    proseStart = opening.lastIndex
  }
  pieces.push({ kind: 'text', markdown: text.slice(proseStart) })

  const hasImage = pieces.some(({ kind }) => kind === 'action.image')
  return groupPieces(
    pieces.filter((piece) =>
      piece.kind === 'image-generate' ? mode === 'streaming' && !hasImage : hasVisibleContent(piece),
    ),
  )
}

function readFence({ marker, name, content, isClosed }: Fence, mode: SplitMode): Piece[] | 'text' {
  if (!CARD_KINDS.includes(name)) return 'text'
  if (name === 'image-generate') return [{ kind: 'image-generate' }]
  const isGrowing = mode === 'streaming' && !isClosed
  const isCode = !marker.startsWith(':')
  if (name === 'todo') {
    const todo = parseTodoBlockBody(content, isGrowing ? 'streaming' : 'final')
    return isCode && todo.items.length === 0 ? 'text' : [todo]
  }
  const card = parseCard(name, content)
  if (card !== undefined) return [card]
  return isGrowing && !isCode ? [] : 'text'
}

function groupPieces(pieces: readonly Piece[]): AgentBlock[] {
  const blocks: AgentBlock[] = []
  let parts: AssistantPart[] | null = null
  for (const piece of pieces) {
    if (piece.kind === 'image-generate') {
      blocks.push(piece)
      parts = null
    } else if (parts === null) {
      parts = [piece]
      blocks.push({ kind: 'text', parts })
    } else {
      parts.push(piece)
    }
  }
  return blocks
}
