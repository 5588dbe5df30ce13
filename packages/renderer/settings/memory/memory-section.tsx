import { useState } from 'react'
import { useSettledText } from '#renderer/foundation/browser/use-settled-text'
import * as m from '#renderer/messages/memory'
import { settingsMemory } from '#renderer/messages/settings'
import { SettingsDivider, SettingsLoadErrorRow, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Switch } from '#renderer/ui/switch'
import { toastApi } from '#renderer/ui/toast-api'
import type { AgentMemory } from '#shared/backend-api/memory'
import { MemoryCreateDialog, MemoryEditDialog } from './memory-dialogs'
import { MemoryList } from './memory-list'
import { MemoryToolbar } from './memory-toolbar'
import { useMemories, useMemoryMutations, useMemoryOwner } from './use-memories'
import { useMemorySwitch } from './use-memory-switch'

const SEARCH_DELAY_MS = 300

export function MemorySection() {
  const owner = useMemoryOwner()
  const { checked, setChecked, isPending: isSwitching } = useMemorySwitch(owner.token)
  const [searchText, setSearchText] = useState('')
  const [edited, setEdited] = useState<AgentMemory | null>(null)
  const [isCreating, setCreating] = useState(false)
  const { isLoadingError, refetch, ...list } = useMemories(owner, useSettledText(searchText, SEARCH_DELAY_MS))
  const { update, remove, clear, create } = useMemoryMutations(owner)

  // After a reset, the answer to a save that is still running does not close the next dialog.
  function closeCreation(): void {
    create.reset()
    setCreating(false)
  }
  function closeEdit(): void {
    update.reset()
    setEdited(null)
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
        onAdd={() => setCreating(true)}
        onClearAll={() => clear.mutate()}
      />
      {isLoadingError ? (
        <SettingsLoadErrorRow onRetry={() => void refetch()} />
      ) : (
        <MemoryList
          {...list}
          onEdit={setEdited}
          onDelete={({ id }) => remove.mutate(id, { onSuccess: () => toastApi.success(m.memoryDeleted()) })}
        />
      )}
      <MemoryCreateDialog
        open={isCreating}
        isPending={create.isPending}
        onOpenChange={(open) => !open && closeCreation()}
        onCreate={(content) =>
          create.mutate(content, {
            onSuccess() {
              toastApi.success(m.memorySaved())
              setCreating(false)
            },
          })
        }
      />
      <MemoryEditDialog
        memory={edited}
        isPending={update.isPending}
        onOpenChange={(open) => !open && closeEdit()}
        onSave={(change) =>
          update.mutate(change, {
            onSuccess() {
              toastApi.success(m.memorySaved())
              setEdited(null)
            },
          })
        }
      />
    </SettingsSectionBlock>
  )
}
