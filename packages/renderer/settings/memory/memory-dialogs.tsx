import { type SubmitEvent, useState } from 'react'
import type { FormText } from '#renderer/data/drafts/form-text'
import * as m from '#renderer/messages/memory'
import { settingsSave } from '#renderer/messages/settings'
import { uiCancel } from '#renderer/messages/ui'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { Spinner } from '#renderer/ui/spinner'
import { Textarea } from '#renderer/ui/textarea'
import type { AgentMemory } from '#shared/backend-api/memory'

interface MemoryCreateDialogProps {
  readonly open: boolean
  readonly isPending: boolean
  readonly onOpenChange: (open: boolean) => void
  readonly onCreate: (content: string) => void
}

export function MemoryCreateDialog({ open, isPending, onOpenChange, onCreate }: MemoryCreateDialogProps) {
  if (!open) return null
  return (
    <MemoryDialog
      title={m.memoryAdd()}
      storedText=""
      isPending={isPending}
      onClose={() => onOpenChange(false)}
      onSave={({ text }) => onCreate(text)}
    />
  )
}

interface MemoryEditDialogProps {
  /** Null while the dialog is closed. */
  readonly memory: AgentMemory | null
  readonly isPending: boolean
  readonly onOpenChange: (open: boolean) => void
  readonly onSave: (change: { id: string; text: FormText }) => void
}

export function MemoryEditDialog({ memory, isPending, onOpenChange, onSave }: MemoryEditDialogProps) {
  if (memory === null) return null
  return (
    <MemoryDialog
      title={m.memoryEdit()}
      storedText={memory.content}
      isPending={isPending}
      onClose={() => onOpenChange(false)}
      onSave={(text) => onSave({ id: memory.id, text })}
    />
  )
}

interface MemoryDialogProps {
  readonly title: string
  readonly storedText: string
  readonly isPending: boolean
  readonly onClose: () => void
  readonly onSave: (text: FormText) => void
}

function MemoryDialog({ title, storedText, isPending, onClose, onSave }: MemoryDialogProps) {
  const [text, setText] = useState(storedText)
  const [base, setBase] = useState(storedText)
  const focusReturn = useFocusReturn()
  const content = text.trim()
  const isChanged = content !== base.trim()
  const canSave = content !== '' && isChanged && !isPending
  const { close, question } = useDiscardQuestion({ isUnsaved: isChanged, isSaving: isPending, onClose })

  function showBoth(both: string, stored: string): void {
    setText(both)
    setBase(stored)
  }

  function submit(event: SubmitEvent): void {
    event.preventDefault()
    if (canSave) onSave({ text: content, base, showBoth })
  }

  return (
    <Dialog open onOpenChange={close}>
      <DialogContent {...focusReturn} className="sm:max-w-120">
        <DialogTitle>{title}</DialogTitle>
        <form className="flex flex-col gap-4" onSubmit={submit}>
          <Textarea
            rows={4}
            value={text}
            readOnly={isPending}
            aria-label={title}
            placeholder={m.memoryPlaceholder()}
            className="max-h-[40dvh]"
            onChange={({ target }) => setText(target.value)}
          />
          <DialogFooter>
            <Button variant="ghost" disabled={isPending} onClick={close}>
              {uiCancel()}
            </Button>
            <Button type="submit" disabled={!canSave}>
              {isPending && <Spinner />}
              {settingsSave()}
            </Button>
          </DialogFooter>
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
