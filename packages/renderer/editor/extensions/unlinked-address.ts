import { Mark, type Range } from '@tiptap/core'

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    unlinked: {
      removeLinks(range: Range): ReturnType
    }
  }
}

/** Lies on the colon of a web address whose link was removed. Without it the address is a link again after loading. */
export const UnlinkedAddress = Mark.create({
  name: 'unlinked',
  inclusive: false,
  parseHTML: () => [{ tag: 'span[data-unlinked]' }],
  renderHTML: () => ['span', { 'data-unlinked': '' }, 0],

  addCommands() {
    return {
      removeLinks:
        ({ from, to }) =>
        ({ tr, state }) => {
          tr.removeMark(from, to, state.schema.marks.link).setMeta('preventAutolink', true)
          for (const { index } of tr.doc.textBetween(from, to, '\n', '\n').matchAll(/:\/\//g)) {
            tr.addMark(from + index, from + index + 1, this.type.create())
          }
          return true
        },
    }
  },
})
