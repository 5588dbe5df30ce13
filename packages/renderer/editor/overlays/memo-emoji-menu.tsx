import type { Editor } from '@tiptap/core'
import { useMemo } from 'react'
import { editorEmoji, editorEmojiNoMatch } from '#renderer/messages/editor'
import { type EmojiRecord, useEmojis } from '../emoji-list'
import { rankByQuery } from '../score-query-match'
import { EditorPopupGroup, EditorPopupMenu, EditorPopupOption } from './editor-popup-menu'
import { useSuggestionKeys, useSuggestionState } from './use-suggestion-menu'

const MAX_RESULTS = 48

export function searchEmojis(emojis: readonly EmojiRecord[], query: string): EmojiRecord[] {
  if (query === '') return emojis.filter(({ tags }) => tags?.includes('face')).slice(0, MAX_RESULTS)
  const textsOf = ({ name, shortcodes = [], tags = [] }: EmojiRecord) => ({
    names: [name, ...shortcodes],
    keywords: tags,
  })
  return rankByQuery(emojis, query, textsOf).slice(0, MAX_RESULTS)
}

export function MemoEmojiMenu({ editor }: { editor: Editor }) {
  const { store } = editor.storage.emojiSuggestion
  const { active, isAsked, query, anchorEl } = useSuggestionState(store)
  // Loading starts one letter before the menu opens.
  const emojis = useEmojis(active || query !== '')
  const results = useMemo(() => (active && emojis !== null ? searchEmojis(emojis, query) : []), [active, emojis, query])
  const pick = (index: number) => results[index] && store.commit(results[index])
  // Other words behind a colon are text, as in "Prix :10" and "Farbe :ro".
  const { name, shortcodes = [] } = results[0] ?? {}
  const isNamed = /[a-z]/.test(query) && [name, ...shortcodes].includes(query)
  const selectedIndex = useSuggestionKeys(store, results, pick, isAsked || isNamed)

  return (
    <EditorPopupMenu
      editor={editor}
      anchorEl={anchorEl}
      open={active && emojis !== null}
      selectedIndex={selectedIndex}
      testId="emoji-menu"
      widthClassName="w-64"
      aria-label={editorEmoji()}
    >
      <EditorPopupGroup title={editorEmoji()}>
        {results.length === 0 && (
          <p data-testid="emoji-menu-empty" className="px-2 py-1 text-subtle-foreground">
            {editorEmojiNoMatch()}
          </p>
        )}
        {results.map(({ name, emoji }, index) => (
          <EditorPopupOption
            key={name}
            testId="emoji-menu-item"
            index={index}
            selectedIndex={selectedIndex}
            onPick={pick}
          >
            <span aria-hidden="true" className="w-5 shrink-0 text-center text-read/5">
              {emoji}
            </span>
            <span className="truncate">:{name}:</span>
          </EditorPopupOption>
        ))}
      </EditorPopupGroup>
    </EditorPopupMenu>
  )
}
