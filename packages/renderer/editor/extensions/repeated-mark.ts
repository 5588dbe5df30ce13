import { Extension, InputRule } from '@tiptap/core'

const MARKS: Record<string, RegExp | undefined> = {
  bulletList: /^[-+*•] /,
  taskList: /^(?:[-*] )?\[ ?\] /,
  orderedList: /^\d+[.)] /,
}

/**
 * Whoever looks at the keyboard types the mark of the next item, though the list has written it already.
 * It stays where it may be meant: before other text, typed a second time, or when the item before begins with one, too.
 */
export const repeatedMark = Extension.create({
  name: 'repeatedMark',
  addInputRules() {
    /** The whole text when the last mark was typed. */
    let lastText = ''
    /** Pros and cons: in a list that was begun with a plus, a minus says something. */
    let isPlusList = false

    const rule = new InputRule({
      find: /^(?:[-+*•]|(?:[-*] )?\[ ?\]|(\d+)[.)]) $/,
      handler({ state, range: { from, to }, match: [typed, number] }) {
        const $start = state.doc.resolve(from)
        const list = $start.depth > 2 ? $start.node(-2) : null
        const mark = MARKS[list?.type.name ?? '']
        const isPlus = typed === '+ '
        const text = state.doc.textContent
        const isSecond = text === lastText
        lastText = text
        if (!list || !mark) {
          isPlusList = isPlus
          return null
        }

        const index = $start.index(-2)
        const isNext = number ? Number(number) === list.attrs.start + index : isPlus === isPlusList
        const isAlone = $start.index(-1) === 0 && $start.parent.content.size === typed.length
        const isCustom = mark.test(list.maybeChild(index - 1)?.textContent ?? '')
        if (!mark.test(typed) || !isNext || !isAlone || isSecond || isCustom) return null
        state.tr.delete(from, to)
      },
    })
    return [rule]
  },
})
