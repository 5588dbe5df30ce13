import type { Editor } from '@tiptap/core'
import { useMemo } from 'react'
import { editorCommands, editorGroupInsert, editorGroupStyle } from '#renderer/messages/editor'
import { EditorPopupGroup, EditorPopupMenu, EditorPopupOption } from '../overlays/editor-popup-menu'
import { useSuggestionKeys, useSuggestionState } from '../overlays/use-suggestion-menu'
import {
  filterSlashCommands,
  groupSlashCommands,
  isSlashCommandAvailable,
  SLASH_COMMANDS,
  slashCommandHint,
} from './slash-commands'
import { rankSlashCommandsByRecentUse, recordSlashCommandUse } from './slash-recent-use'

const GROUP_TITLES = { style: editorGroupStyle, insert: editorGroupInsert }

export function MemoSlashMenu({ editor }: { editor: Editor }) {
  const { store } = editor.storage.slashSuggestion
  const { active, isAsked, query, anchorEl } = useSuggestionState(store)
  const commands = useMemo(() => {
    const ranked = active ? rankSlashCommandsByRecentUse(filterSlashCommands(SLASH_COMMANDS, query)) : []
    return ranked.filter((command) => isSlashCommandAvailable(command, editor))
  }, [active, query, editor])

  function pick(index: number): void {
    const command = commands[index]
    if (command === undefined) return
    recordSlashCommandUse(command.id)
    store.commit(command.run)
  }

  const selectedIndex = useSuggestionKeys(store, commands, pick, isAsked)

  return (
    <EditorPopupMenu
      editor={editor}
      anchorEl={anchorEl}
      open={commands.length > 0}
      selectedIndex={selectedIndex}
      testId="slash-menu"
      widthClassName="w-72"
      aria-label={editorCommands()}
    >
      {groupSlashCommands(commands).map((section) => (
        <EditorPopupGroup key={section.group} title={GROUP_TITLES[section.group]()}>
          {section.commands.map((command) => (
            <EditorPopupOption
              key={command.id}
              testId="slash-menu-item"
              index={commands.indexOf(command)}
              selectedIndex={selectedIndex}
              onPick={pick}
            >
              <command.Icon className="size-4" />
              <span className="truncate">{command.title()}</span>
              <span aria-hidden="true" className="ms-auto shrink-0 text-xs text-muted-foreground">
                {slashCommandHint(command)}
              </span>
            </EditorPopupOption>
          ))}
        </EditorPopupGroup>
      ))}
    </EditorPopupMenu>
  )
}
