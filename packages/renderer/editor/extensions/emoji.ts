import { type Editor, Extension, Node, type Range } from '@tiptap/core'
import { type EditorState, Plugin, PluginKey, type Transaction } from '@tiptap/pm/state'
import { Suggestion, type SuggestionOptions } from '@tiptap/suggestion'
import type { EmojiRecord } from '../emoji-list'
import { createSuggestionLifecycle } from './suggestion-lifecycle'
import { createSuggestionController, SUGGESTION_PRIORITY, type SuggestionController } from './suggestion-store'

type ChosenEmoji = Pick<EmojiRecord, 'name' | 'emoji'>

declare module '@tiptap/core' {
  interface Storage {
    emojiSuggestion: SuggestionController<ChosenEmoji>
  }
}

const MIN_EMOJI_QUERY_LENGTH = 2

/** The node carries its own character, so showing and saving it do not need the emoji list. */
export const MemoEmoji = Node.create({
  name: 'emoji',
  group: 'inline',
  inline: true,
  selectable: false,

  addAttributes: () => ({
    name: { default: null, rendered: false },
    emoji: { default: '', rendered: false },
  }),

  renderHTML: ({ node }) => ['span', { 'data-type': 'emoji', 'data-name': node.attrs.name }, node.attrs.emoji],
  renderText: ({ node }) => node.attrs.emoji,
})

function allowEmojiSuggestion({ editor, state, range }: { editor: Editor; state: EditorState; range: Range }): boolean {
  const type = state.schema.nodes.emoji
  if (editor.view.composing || type === undefined) return false
  return state.doc.resolve(range.from).parent.type.contentMatch.matchType(type) !== null
}

function insertEmoji({ editor, range, props }: { editor: Editor; range: Range; props: ChosenEmoji }): void {
  const spaceFollows = editor.state.selection.$to.nodeAfter?.text?.startsWith(' ')
  const content = [
    { type: 'emoji', attrs: { name: props.name, emoji: props.emoji } },
    { type: 'text', text: ' ' },
  ]
  editor
    .chain()
    .focus()
    .insertContentAt({ from: range.from, to: range.to + (spaceFollows ? 1 : 0) }, content)
    .command(({ tr }) => {
      // Typing goes on with the formatting that held before the colon.
      tr.setStoredMarks(tr.doc.resolve(Math.max(0, tr.selection.to - 2)).marks())
      return true
    })
    .run()
}

const pluginKey = new PluginKey('editorEmojiSuggestion')

/** The position of a colon that a button typed. */
const requestedKey = new PluginKey<number | null>('requestedEmojiMenu')

function followRequestedColon(tr: Transaction, last: number | null): number | null {
  const mapped = last === null ? null : tr.mapping.mapResult(last)
  return tr.getMeta(requestedKey) ?? (mapped === null || mapped.deleted ? null : mapped.pos)
}

/** Opens the menu at once for the colon before the caret. One that the user typed may be punctuation, and waits. */
export function requestEmojiMenu(tr: Transaction): Transaction {
  return tr.setMeta(requestedKey, tr.selection.from - 1)
}

const isRequested = ({ editor, range }: { editor: Editor; range: Range }) =>
  range.from === requestedKey.getState(editor.state)

function createEmojiSuggestionConfig(
  controller: SuggestionController<ChosenEmoji>,
): Omit<SuggestionOptions<never, ChosenEmoji>, 'editor'> {
  return {
    char: ':',
    pluginKey,
    minQueryLength: MIN_EMOJI_QUERY_LENGTH,
    decorationClass: 'emoji-suggestion',
    allow: allowEmojiSuggestion,
    command: insertEmoji,
    render: createSuggestionLifecycle(controller, {
      isActive: (props) =>
        !props.editor.view.composing && (props.query.trim().length >= MIN_EMOJI_QUERY_LENGTH || isRequested(props)),
      isAsked: isRequested,
    }),
  }
}

export const emojiSuggestion = Extension.create<unknown, SuggestionController<ChosenEmoji>>({
  name: 'emojiSuggestion',
  priority: SUGGESTION_PRIORITY,

  addStorage: () => createSuggestionController(),

  addProseMirrorPlugins() {
    return [
      new Plugin({ key: requestedKey, state: { init: () => null, apply: followRequestedColon } }),
      Suggestion({ editor: this.editor, ...createEmojiSuggestionConfig(this.storage) }),
    ]
  },
})
