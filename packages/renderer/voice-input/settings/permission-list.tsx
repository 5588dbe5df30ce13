/*
 * Shows the voice keyboard's permissions as a summary button with one row per permission beneath
 * it. The snapshot is turned into items, and those whose action is not 'done' decide the summary
 * text, its colour and whether the list can be folded. Rows hold no permission state of their own,
 * so a change shows up once the parent passes a new snapshot.
 */
import { useId, useState } from 'react'
import { permissionOpenSystemSettings, permissionsTitle } from '#renderer/messages/permission'
import { uiListSeparator } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-settings'
import { PermissionActionButton } from '#renderer/permission/permission-action-button'
import { listPermissionItems, openPermissionPane, type PermissionItem } from '#renderer/permission/permission-client'
import { permissionCopy, permissionLabel } from '#renderer/permission/permission-copy'
import { SETTINGS_ROW_BUTTON, SettingsChevron, SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'

/**
 * Rows share the same button wording, so the button refers to the title's id to tell a screen
 * reader which permission it belongs to.
 */
function VoicePermissionRow({ item: { key, action } }: { item: PermissionItem }) {
  const titleId = useId()
  // A granted permission keeps a way into the system settings, while the other actions go to the
  // shared action button. Only 'grant' has a pending label here.
  const control =
    action === 'done' ? (
      <Button
        variant="ghost"
        size="sm"
        className="-me-2"
        aria-describedby={titleId}
        onClick={() => void openPermissionPane(key)}
      >
        {permissionOpenSystemSettings()}
      </Button>
    ) : (
      <PermissionActionButton
        size="sm"
        permission={key}
        action={action}
        titleId={titleId}
        pendingLabel={action === 'grant' ? m.voiceSettingsAsking() : undefined}
      />
    )
  return (
    <SettingsRow
      compact
      className="ms-4 border-t border-border"
      label={<span id={titleId}>{permissionLabel(key)}</span>}
      description={permissionCopy('voice-keyboard', key)?.hint()}
      control={control}
    />
  )
}

const joinNames = (items: readonly PermissionItem[]) =>
  items.map(({ key }) => permissionLabel(key)).join(uiListSeparator())

/** One line while all is granted; held open while something is missing. */
export function VoicePermissionList({ snapshot }: { snapshot: PermissionSnapshot }) {
  // Holds just the user's own choice. The forced expansion is derived below and does not overwrite
  // it.
  const [isOpened, setOpened] = useState(false)
  const listId = useId()
  const items = listPermissionItems('voice-keyboard', snapshot)
  const pending = items.filter(({ action }) => action !== 'done')
  // An empty item list counts as complete too.
  const isComplete = pending.length === 0
  // With one of three items pending this is true even though isOpened is false. Once the last one
  // is granted, isOpened decides again and an unopened list folds by itself.
  const isExpanded = isOpened || !isComplete

  return (
    <>
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={listId}
        disabled={!isComplete}
        className={`${SETTINGS_ROW_BUTTON} py-3`}
        onClick={() => setOpened(!isOpened)}
      >
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="text-row font-medium">{permissionsTitle()}</span>
          <span className={`text-xs/4.25 ${isComplete ? 'text-muted-foreground' : 'text-warning'}`}>
            {isComplete
              ? joinNames(items)
              : m.voiceSettingsPending({ count: String(pending.length), names: joinNames(pending) })}
          </span>
        </span>
        {isComplete && (
          <span className="flex items-center gap-2 text-xs font-medium text-success">
            <span className="size-1.5 rounded-full bg-current" />
            {m.voiceSettingsAllSet()}
            <SettingsChevron />
          </span>
        )}
      </button>
      <div id={listId}>{isExpanded && items.map((item) => <VoicePermissionRow key={item.key} item={item} />)}</div>
    </>
  )
}
