import { Extension, getChangedRanges } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { Plugin, type Transaction } from '@tiptap/pm/state'
import { Decoration, DecorationSet } from '@tiptap/pm/view'
import { codeHighlighter } from '#renderer/markdown/highlighter/code-highlighter'
import { createTagPattern, TAG_SIGN } from '#shared/note-domain/hashtags'
import { codeLanguageOf } from '../code-languages'

function codeDecorations(block: Node, start: number): Decoration[] {
  let offset = start
  return codeHighlighter
    .tokenize(block.textContent, codeLanguageOf(block.attrs.language))
    .tokens.flatMap(({ value, className }) => {
      offset += value.length
      return className ? Decoration.inline(offset - value.length, offset, { class: `th-token th-${className}` }) : []
    })
}

function tagDecorations(block: Node, start: number): Decoration[] {
  const decorations: Decoration[] = []
  block.forEach(({ text, marks }, offset) => {
    if (text === undefined || !TAG_SIGN.test(text)) return
    if (marks.some(({ type }) => type.name === 'code' || type.name === 'link')) return
    for (const { 0: whole, 1: before = '', index } of text.matchAll(createTagPattern())) {
      const from = start + offset + index
      decorations.push(Decoration.inline(from + before.length, from + whole.length, { class: 'tag-highlight' }))
    }
  })
  return decorations
}

/** The decorations of every text block that touches the range, and the span that those blocks cover. */
function decorateBlocks(doc: Node, from: number, to: number) {
  const perBlock: Decoration[][] = []
  const span = { from, to }
  doc.nodesBetween(from, to, (node, pos) => {
    if (!node.isTextblock) return true
    perBlock.push(node.type.spec.code ? codeDecorations(node, pos + 1) : tagDecorations(node, pos + 1))
    span.from = Math.min(span.from, pos + 1)
    span.to = Math.max(span.to, pos + node.nodeSize - 1)
    return false
  })
  return { ...span, decorations: perBlock.flat() }
}

function updateHighlights(tr: Transaction, previous: DecorationSet): DecorationSet {
  if (!tr.docChanged) return previous
  let highlights = previous.map(tr.mapping, tr.doc)
  for (const { newRange } of getChangedRanges(tr)) {
    const { from, to, decorations } = decorateBlocks(tr.doc, newRange.from, Math.min(newRange.to, tr.doc.content.size))
    highlights = highlights.remove(highlights.find(from, to)).add(tr.doc, decorations)
  }
  return highlights
}

/** Colours code and tags. A change recomputes only the blocks that it touches. */
export const textHighlights = Extension.create({
  name: 'textHighlights',

  addProseMirrorPlugins() {
    const plugin: Plugin<DecorationSet> = new Plugin({
      state: {
        init: (_, { doc }) => DecorationSet.create(doc, decorateBlocks(doc, 0, doc.content.size).decorations),
        apply: updateHighlights,
      },
      props: { decorations: (state) => plugin.getState(state) },
    })
    return [plugin]
  },
})
