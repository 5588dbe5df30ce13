import type { Command } from '@tiptap/core'
import { TextSelection } from '@tiptap/pm/state'

/** Pasted lines are one paragraph. Makes one of each that is selected, so that it can become a point or heading. */
export const splitLines: Command = ({ tr }) => {
  const { empty, from, to, $from, $to } = tr.selection
  if (empty) return true
  const breaks: number[] = []
  tr.doc.nodesBetween($from.start(), $to.end(), ({ type }, position) => {
    if (type.name === 'hardBreak') breaks.unshift(position)
    // Points and cells keep their lines.
    return type.name === 'paragraph' || type.name === 'blockquote'
  })
  const first = breaks.find((position) => position < from) ?? 0
  const last = breaks.findLast((position) => position + 1 >= to) ?? to
  const stepsBefore = tr.steps.length
  for (const position of breaks)
    if (position >= first && position <= last) tr.delete(position, position + 1).split(position)
  const mapping = tr.mapping.slice(stepsBefore)
  if (tr.steps.length > stepsBefore)
    tr.setSelection(TextSelection.between(tr.doc.resolve(mapping.map(from)), tr.doc.resolve(mapping.map(to, -1))))
  return true
}
