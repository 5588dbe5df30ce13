import type { Editor } from '@tiptap/core'
import { Fragment, useMemo } from 'react'
import { editorCommands, editorGroupInsert, editorGroupStyle } from '#renderer/messages/editor'
import { MENU_RULE } from '#renderer/ui/popup-look'
import { EditorPopupGroup, EditorPopupMenu, EditorPopupOption } from '../overlays/editor-popup-menu'
import { useSuggestionKeys, useSuggestionState } from '../overlays/use-suggestion-menu'
import { getSlashMenuItems, rankSuggestionItems } from './slash-items'

const GROUP_TITLES = { style: editorGroupStyle, insert: editorGroupInsert }

export function SlashSuggestionMenu({ editor }: { editor: Editor }) {
  const { store } = editor.storage.slashSuggestion
  const { active, isAsked, query, anchorEl } = useSuggestionState(store)
  const items = useMemo(
    () => (active ? rankSuggestionItems(getSlashMenuItems(editor), query) : []),
    [active, query, editor],
  )
  const pick = (index: number) => items[index] && store.commit(items[index].run)
  const selectedIndex = useSuggestionKeys(store, items, pick, isAsked)

  return (
    <EditorPopupMenu
      editor={editor}
      anchorEl={anchorEl}
      open={items.length > 0}
      selectedIndex={selectedIndex}
      testId="block-slash-menu"
      widthClassName="w-60"
      aria-label={editorCommands()}
    >
      {[...new Set(items.map(({ group }) => group))].map((group, groupIndex) => (
        <Fragment key={group}>
          {groupIndex > 0 && <div aria-hidden="true" className={MENU_RULE} />}
          <EditorPopupGroup title={GROUP_TITLES[group]()}>
            {items.map(
              (item, index) =>
                item.group === group && (
                  <EditorPopupOption
                    key={item.id}
                    testId="block-slash-menu-item"
                    index={index}
                    selectedIndex={selectedIndex}
                    onPick={pick}
                  >
                    <item.Icon className="size-4" />
                    <span className="truncate">{item.title()}</span>
                  </EditorPopupOption>
                ),
            )}
          </EditorPopupGroup>
        </Fragment>
      ))}
    </EditorPopupMenu>
  )
}
