import { Extension, InputRule } from '@tiptap/core'

const MARK = /^(?:[-+*•]|\[ ?\]|(\d+)[.)])\s$/

/** Whoever looks at the keyboard types the mark of the next item, though the list has written it already. */
export const repeatedMark = Extension.create({
  name: 'repeatedMark',
  addInputRules() {
    const rule = new InputRule({
      find: MARK,
      handler({ state, range, match: [typed, number] }) {
        const $start = state.doc.resolve(range.from)
        const list = $start.depth > 2 && $start.index(-1) === 0 ? $start.node(-2) : null
        const isRepeated =
          (list?.type.name === 'bulletList' && /^[^[\d]/.test(typed)) ||
          (list?.type.name === 'taskList' && typed.startsWith('[')) ||
          (list?.type.name === 'orderedList' && Number(number) === list.attrs.start + $start.index(-2))
        if (!isRepeated) return null
        state.tr.delete(range.from, range.to)
      },
    })
    return [rule]
  },
})
