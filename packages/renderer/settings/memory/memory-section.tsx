import { useState } from 'react'
import type { FormText } from '#renderer/data/merge/form-text'
import { useSettledText } from '#renderer/foundation/browser/use-settled-text'
import * as m from '#renderer/messages/memory'
import { settingsMemory } from '#renderer/messages/settings'
import { useKeptForm } from '#renderer/shell/leave/kept-form'
import { SettingsDivider, SettingsLoadErrorRow, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Switch } from '#renderer/ui/switch'
import { toastApi } from '#renderer/ui/toast-api'
import { MEMORY_FIELDS, MEMORY_FORM, MemoryDialog, type MemoryForm } from './memory-dialogs'
import { MemoryList } from './memory-list'
import { MemoryToolbar } from './memory-toolbar'
import { useMemories, useMemoryMutations, useMemoryOwner } from './use-memories'
import { useMemorySwitch } from './use-memory-switch'

const SEARCH_DELAY_MS = 300

export function MemorySection() {
  const owner = useMemoryOwner()
  const { checked, setChecked, isPending: isSwitching } = useMemorySwitch(owner.token)
  const [searchText, setSearchText] = useState('')
  const [opened, setOpened] = useState<MemoryForm | null>(null)
  const { isLoadingError, refetch, ...list } = useMemories(owner, useSettledText(searchText, SEARCH_DELAY_MS))
  function openKept(kept: MemoryForm): void {
    const content = kept.written.content.trim()
    if (!list.memories.some((memory) => memory.content === content)) setOpened(kept)
  }
  useKeptForm(MEMORY_FORM, MEMORY_FIELDS, openKept, !list.isLoading && !isLoadingError)
  const { update, remove, clear, create } = useMemoryMutations(owner)

  function open(id: string | null, content: string): void {
    setOpened({ id, stored: { content }, written: { content } })
  }

  function close(): void {
    // The answer to a save that is still running does not close the next dialog.
    create.reset()
    update.reset()
    setOpened(null)
  }

  function save(text: FormText): void {
    const onSuccess = () => {
      toastApi.success(m.memorySaved())
      setOpened(null)
    }
    if (opened?.id) update.mutate({ id: opened.id, text }, { onSuccess })
    else create.mutate(text.text, { onSuccess })
  }

  return (
    <SettingsSectionBlock title={settingsMemory()}>
      <p className="pt-3.5 text-xs/4.5 text-muted-foreground">{m.memoryExplanation()}</p>
      <SettingsRow
        label={m.memorySwitch()}
        htmlFor="memory-switch"
        description={m.memorySwitchDescription()}
        descriptionId="memory-switch-description"
        control={
          <Switch
            id="memory-switch"
            aria-describedby="memory-switch-description"
            checked={checked}
            disabled={isSwitching}
            onCheckedChange={(next) => setChecked(next)}
          />
        }
      />
      <SettingsDivider />
      <MemoryToolbar
        value={searchText}
        clearing={clear.isPending}
        onChange={setSearchText}
        onAdd={() => open(null, '')}
        onClearAll={() => clear.mutate()}
      />
      {isLoadingError ? (
        <SettingsLoadErrorRow onRetry={() => void refetch()} />
      ) : (
        <MemoryList
          {...list}
          onEdit={({ id, content }) => open(id, content)}
          onDelete={({ id }) => remove.mutate(id, { onSuccess: () => toastApi.success(m.memoryDeleted()) })}
        />
      )}
      {opened !== null && (
        <MemoryDialog opened={opened} isPending={create.isPending || update.isPending} onClose={close} onSave={save} />
      )}
    </SettingsSectionBlock>
  )
}
