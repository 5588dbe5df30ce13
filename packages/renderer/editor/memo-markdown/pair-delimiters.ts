import type { MemoMark, MemoNode } from './memo-document'

/** A piece of inline source. The marks in `closes` end before it, those in `opens` begin after it. */
export interface InlinePiece {
  node: MemoNode
  readonly opens: MemoMark[]
  readonly closes: MemoMark[]
}

export interface Delimiter {
  /** Its text is what remains of the delimiter. */
  readonly piece: InlinePiece
  /** Only delimiters of the same kind pair up. */
  readonly kind: string
  /** The mark of a delimiter that is used up as a whole. Asterisks and underscores have none. */
  readonly mark?: string
  readonly length: number
  readonly canOpen: boolean
  readonly canClose: boolean
}

const remaining = ({ piece }: Delimiter) => piece.node.text?.length ?? 0

function canPair(opener: Delimiter, closer: Delimiter): boolean {
  if (opener.kind !== closer.kind) return false
  if (closer.mark !== undefined || !(opener.canClose || closer.canOpen)) return true
  // In "*a**b**c*" the first "**" must not close the "*".
  return (opener.length + closer.length) % 3 !== 0 || opener.length % 3 === 0
}

function pair(opener: Delimiter, closer: Delimiter): void {
  const used = remaining(opener) >= 2 && remaining(closer) >= 2 ? 2 : 1
  const mark = { type: closer.mark ?? (used === 2 ? 'bold' : 'italic') }
  for (const { piece } of [opener, closer]) piece.node.text = closer.mark ? '' : piece.node.text?.slice(used)
  opener.piece.opens.push(mark)
  closer.piece.closes.push(mark)
}

/** Turns matching delimiters into marks. The others stay text. */
export function pairDelimiters(delimiters: readonly Delimiter[]): void {
  const openers: Delimiter[] = []
  // How far down each sort of closer has searched without success. It keeps the pass linear.
  const floors = new Map<string, number>()

  for (const closer of delimiters) {
    const sort = `${closer.kind} ${closer.canOpen} ${closer.length % 3}`
    for (let index = openers.length - 1; closer.canClose && remaining(closer) > 0; index -= 1) {
      const opener = index >= (floors.get(sort) ?? 0) ? openers[index] : undefined
      if (opener === undefined) {
        floors.set(sort, openers.length)
        break
      }
      if (!canPair(opener, closer)) continue
      pair(opener, closer)
      openers.length = remaining(opener) > 0 ? index + 1 : index
      for (const [key, floor] of floors) floors.set(key, Math.min(floor, openers.length))
      index = openers.length
    }
    if (closer.canOpen && remaining(closer) > 0) openers.push(closer)
  }
}
