import { type FormEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { ControlIconEdit } from '#renderer/icons/control-icons'
import { ringName, ringNameTooLong, ringRename } from '#renderer/messages/ring'
import { settingsSave } from '#renderer/messages/settings'
import { uiCancel } from '#renderer/messages/ui'
import { SettingsRow } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { Input } from '#renderer/ui/input'
import { validateVoiceInputRingName } from '#shared/ring-domain/ring-name'

interface RingNameRowProps {
  readonly name: string
  readonly editable: boolean
  readonly onSave: (name: string) => void
}

interface RingNameFormProps extends RingNameRowProps {
  readonly onClose: () => void
}

function RingNameForm({ name, editable, onSave, onClose }: RingNameFormProps) {
  const [text, setText] = useState(name)
  const errorId = useId()
  const validation = validateVoiceInputRingName(text)
  // A ring may come with a longer name than it can be given here.
  const isTooLong = text !== name && !validation.valid && validation.error === 'too_long'

  function submit(event: FormEvent): void {
    event.preventDefault()
    if (!validation.valid) return
    if (validation.name !== name) onSave(text)
    onClose()
  }
  function cancelOnEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return
    event.preventDefault()
    onClose()
  }
  return (
    <SettingsRow
      compact
      label={ringName()}
      control={
        <form className="flex gap-2" onSubmit={submit}>
          <Input
            autoFocus
            aria-label={ringName()}
            aria-invalid={isTooLong || undefined}
            aria-describedby={errorId}
            value={text}
            className="w-44 scroll-mb-12"
            onFocus={(event) => event.currentTarget.select()}
            onValueChange={setText}
            onKeyDown={cancelOnEscape}
          />
          <Button variant="ghost" onClick={onClose}>
            {uiCancel()}
          </Button>
          <Button type="submit" disabled={!editable || !validation.valid}>
            {settingsSave()}
          </Button>
        </form>
      }
    >
      <p id={errorId} role="alert" className="text-end text-xs/4.25 text-destructive not-empty:pb-2">
        {isTooLong && ringNameTooLong()}
      </p>
    </SettingsRow>
  )
}

/** The ring's name, which a click turns into a field. */
export function RingNameRow({ name, editable, onSave }: RingNameRowProps) {
  const [isOpen, setOpen] = useState(false)
  const editButton = useRef<HTMLButtonElement>(null)
  const wasEditing = useRef(false)

  useEffect(() => {
    if (wasEditing.current && !isOpen) editButton.current?.focus()
    wasEditing.current = isOpen
  }, [isOpen])

  // What was typed waits in the field for a ring that has gone offline.
  if (isOpen) return <RingNameForm {...{ name, editable, onSave }} onClose={() => setOpen(false)} />
  const control = editable ? (
    <Button
      ref={editButton}
      variant="ghost"
      className="-me-2 max-w-60 min-w-0 gap-2 text-row font-normal"
      aria-label={`${ringRename()}: ${name}`}
      onClick={() => setOpen(true)}
    >
      <span className="truncate">{name}</span>
      <ControlIconEdit />
    </Button>
  ) : (
    <span className="max-w-60 truncate text-row text-muted-foreground">{name}</span>
  )
  return <SettingsRow compact label={ringName()} control={control} />
}
