import { Extension, type InputRule, markInputRule } from '@tiptap/core'
import type { MarkType } from '@tiptap/pm/model'
import { type EditorState, Plugin } from '@tiptap/pm/state'
import { AddMarkStep, type Transform } from '@tiptap/pm/transform'
import type { EditorView } from '@tiptap/pm/view'
import { showsNoFormula } from '../memo-markdown/escape-text'
import { goesOnPastSign } from '../memo-markdown/flanking'
import { isInOpenCode, restrictRules } from './restrict-rules'

/** Signs enclose words: one begins right behind the first sign, and one ends right before the last. */
function enclosing(sign: string): RegExp {
  const [character] = sign
  const escaped = sign.replace(/\*/g, '\\*')
  const words = String.raw`[^\s,.;:!?)\]}${character}](?:[^${character}]*[^\s([{${character}])?`
  return new RegExp(`(?<=^|\\s)${escaped}(${words})${escaped}$`, 'u')
}

const SIGNS: Readonly<Record<string, readonly RegExp[]>> = {
  // "__init__" is a name.
  bold: [enclosing('**')],
  italic: [enclosing('*'), enclosing('_')],
  strike: [enclosing('~~')],
  code: [/(?<!`)`([^`\s](?:[^`]*[^`\s])?)`$/],
}

export const SIGNED_MARKS: ReadonlySet<string> = new Set(Object.keys(SIGNS))

const firstOf = (text = '') => [...text][0]
const lastOf = (text = '') => [...text].at(-1)

/** The backticks of "Max`s and Lisa`s" are apostrophes, "a[i](x)" is a call, and a star that is put into "3|5" a product. */
export function outsideWords(rules?: InputRule[]): InputRule[] {
  return restrictRules(rules, (match, { state, range }) => {
    const { 1: words, input, index } = match
    const before = input?.slice(0, index)
    const after = state.doc.resolve(range.to).nodeAfter?.text
    const isInWord = goesOnPastSign(firstOf(words), lastOf(before)) || goesOnPastSign(lastOf(words), firstOf(after))
    return !isInWord && !isInOpenCode(match)
  })
}

export const signRules = (type: MarkType): InputRule[] =>
  outsideWords(SIGNS[type.name]?.map((find) => markInputRule({ find, type })))

/** What a rule has made of the last key. */
const lastChange = (state: EditorState): Transform | undefined =>
  state.plugins.map((plugin) => plugin.spec.isInputRules && plugin.getState(state)?.transform).find(Boolean)

function isTakenBack(state: EditorState, next: string): boolean {
  const { steps } = lastChange(state) ?? {}
  const last = state.selection.$from.nodeBefore
  // Two paths are none, as in "c$\x and d$\x".
  if (last?.type.name === 'inlineMath')
    return steps !== undefined && (next === '\\' || showsNoFormula(last.attrs.latex, next))
  const isSigned = steps?.some((step) => step instanceof AddMarkStep && !step.mark.type.spec.code)
  return isSigned === true && goesOnPastSign(lastOf(last?.text), firstOf(next))
}

/** The letter that follows at once shows what the signs of "3*5 and 2*6", "_id_name" or "$A$1" are. They come back with it. */
export const signsTakenBack = Extension.create({
  name: 'signsTakenBack',
  priority: 1200,
  addProseMirrorPlugins() {
    const { editor } = this
    function handleTextInput({ state, composing }: EditorView, _from: number, _to: number, text: string): boolean {
      if (composing || !isTakenBack(state, text)) return false
      return editor
        .chain()
        .undoInputRule()
        .command(({ tr }) => {
          // Undoing the letter then leaves the signs, as if there had been no formatting.
          tr.insertText(text).setMeta('appendedTransaction', tr)
          return true
        })
        .run()
    }
    return [new Plugin({ props: { handleTextInput } })]
  },
})
