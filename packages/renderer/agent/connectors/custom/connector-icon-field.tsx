import { useId, useRef } from 'react'
import { formatBytes } from '#renderer/foundation/browser/format'
import { useObjectUrl } from '#renderer/foundation/browser/use-object-url'
import { ControlIconEdit } from '#renderer/icons/control-icons'
import { InterfaceIconPlug } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/connectors'
import { Button } from '#renderer/ui/button'
import { FileInput } from '#renderer/ui/file-input'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'
import { Spinner } from '#renderer/ui/spinner'
import { ICON_TYPES, type IconValue, MAX_ICON_BYTES, type useConnectorIconUpload } from './use-connector-icon-upload'

interface ConnectorIconFieldProps {
  readonly name: string
  readonly currentUrl: string
  /** Absent while the current icon stays. */
  readonly value: IconValue | undefined
  readonly upload: ReturnType<typeof useConnectorIconUpload>
  readonly disabled: boolean
}

export function ConnectorIconField({ name, currentUrl, value, upload, disabled }: ConnectorIconFieldProps) {
  const input = useRef<HTMLInputElement>(null)
  const chooser = useRef<HTMLButtonElement>(null)
  const hintId = useId()
  const previewUrl = useObjectUrl(value?.file)
  const { status, selectFile, clear } = upload
  const isUploading = status.kind === 'uploading'
  const isDisabled = disabled || isUploading
  const hasIcon = value === undefined ? currentUrl !== '' : value.fileId !== ''

  function removeIcon(): void {
    // The button that was pressed goes away.
    chooser.current?.focus()
    clear()
  }

  return (
    <div className="flex items-center gap-3">
      <button
        ref={chooser}
        type="button"
        aria-label={m.connectorIconChoose()}
        aria-describedby={hintId}
        aria-disabled={isDisabled}
        className="relative shrink-0 rounded-lg outline-ring focus-visible:outline-2 focus-visible:outline-offset-2"
        onClick={() => isDisabled || input.current?.click()}
      >
        <ResourceAvatar
          name={name}
          iconUrl={value === undefined ? currentUrl : previewUrl}
          size={48}
          className="rounded-lg bg-foreground/6"
        >
          {name.trim() === '' ? <InterfaceIconPlug className="size-5" /> : undefined}
        </ResourceAvatar>
        <span className="absolute -right-1 -bottom-1 grid size-5 place-items-center rounded-full bg-popover text-muted-foreground shadow-card">
          {isUploading ? <Spinner aria-hidden="true" className="size-3" /> : <ControlIconEdit className="size-3" />}
        </span>
      </button>
      <div className="min-w-0 flex-1 text-xs text-muted-foreground">
        <p id={hintId}>
          {isUploading ? m.connectorIconUploading() : m.connectorIconHint({ size: formatBytes(MAX_ICON_BYTES) })}
        </p>
        {status.kind === 'error' && (
          <p role="alert" className="text-destructive">
            {status.message}
          </p>
        )}
      </div>
      {hasIcon && (
        <Button variant="ghost" size="sm" disabled={isDisabled} onClick={removeIcon}>
          {m.connectorIconRemove()}
        </Button>
      )}
      <FileInput ref={input} accept={ICON_TYPES.join()} onPick={([file]) => disabled || void selectFile(file)} />
    </div>
  )
}
