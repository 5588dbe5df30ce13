export interface WrittenPiece {
  readonly kind: 'text' | 'thinking'
  readonly text: string
}

const MARKS = { text: '<think>', thinking: '</think>' } as const

/** Finds the thinking that some models write into their answer. A mark may arrive in parts. */
export function createThinkingSplitter() {
  let kind: WrittenPiece['kind'] = 'text'
  let held = ''
  let isStart = true

  /** A mark counts only at the start of the answer: later it is a text about marks. */
  function findMark(text: string): number {
    if (kind === 'thinking') return text.indexOf(MARKS.thinking)
    return isStart && text.trimStart().startsWith(MARKS.text) ? text.indexOf(MARKS.text) : -1
  }

  function mayBecomeMark(text: string): number {
    const mark = MARKS[kind]
    if (kind === 'text') return isStart && mark.startsWith(text.trimStart()) ? text.length : 0
    let length = Math.min(mark.length - 1, text.length)
    while (!mark.startsWith(text.slice(text.length - length))) length -= 1
    return length
  }

  return {
    split(text: string): WrittenPiece[] {
      const pieces: WrittenPiece[] = []
      let rest = held + text
      for (let start = findMark(rest); start >= 0; start = findMark(rest)) {
        pieces.push({ kind, text: rest.slice(0, start) })
        rest = rest.slice(start + MARKS[kind].length)
        isStart = false
        kind = kind === 'text' ? 'thinking' : 'text'
      }
      const heldLength = mayBecomeMark(rest)
      pieces.push({ kind, text: rest.slice(0, rest.length - heldLength) })
      held = rest.slice(rest.length - heldLength)
      if (held === '') isStart = false
      return pieces.filter((piece) => piece.text !== '')
    },
    /** What turned out to be no mark. */
    end: (): WrittenPiece[] => (held.trim() === '' ? [] : [{ kind, text: held }]),
  }
}
