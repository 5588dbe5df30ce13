import type { ReactNode } from 'react'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from './button'
import { DialogFooter } from './dialog'
import { Spinner } from './spinner'

interface FormFooterProps {
  saveLabel: ReactNode
  canSave?: boolean
  isSaving: boolean
  onCancel(): void
}

/** The last row of a dialog's form, whose `onSubmit` saves it. */
export function FormFooter({ saveLabel, canSave = true, isSaving, onCancel }: FormFooterProps) {
  return (
    <DialogFooter>
      <Button variant="ghost" disabled={isSaving} onClick={onCancel}>
        {uiCancel()}
      </Button>
      <Button type="submit" disabled={!canSave || isSaving}>
        {isSaving && <Spinner />}
        {saveLabel}
      </Button>
    </DialogFooter>
  )
}
