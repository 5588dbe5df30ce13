import type { Editor } from '@tiptap/core'
import { editorEmoji } from '#renderer/messages/editor'
import { foldText } from '#shared/text/fold-text'
import { SLASH_COMMANDS, type SlashCommand } from '../slash/slash-commands'
import { AddEmojiGlyph } from './block-glyphs'
import { insertEmojiTrigger } from './commands/block-commands'

const EMOJI: SlashCommand = {
  id: 'emoji',
  title: editorEmoji,
  group: 'insert',
  keywords: ['emoji', 'smiley', '表情'],
  Icon: AddEmojiGlyph,
  requiresNode: 'emoji',
  run: ({ state, view }) => insertEmojiTrigger(state, view.dispatch),
}

export function getSlashMenuItems(editor: Editor): SlashCommand[] {
  // The handles serve one level of tables.
  return [...SLASH_COMMANDS, EMOJI].filter(({ id }) => id !== 'table' || !editor.isActive('table'))
}

/** Whole titles come first, then titles that start with the query, then every other match, each in the given order. */
export function rankSuggestionItems<Item extends Pick<SlashCommand, 'title' | 'keywords'>>(
  items: readonly Item[],
  query: string,
): Item[] {
  const needle = foldText(query.trim())
  function tier({ title }: Item): number {
    const text = foldText(title())
    return text === needle ? 0 : text.startsWith(needle) ? 1 : 2
  }
  return items
    .filter(({ title, keywords }) => [title(), ...keywords].some((text) => foldText(text).includes(needle)))
    .sort((a, b) => tier(a) - tier(b))
}
