import { type SubmitEvent, useState } from 'react'
import * as m from '#renderer/messages/memory'
import { settingsSave } from '#renderer/messages/settings'
import { uiCancel } from '#renderer/messages/ui'
import { useDraftLeaveGuard } from '#renderer/shell/leave/leave-participants'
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
  return (
    <Dialog open={open} disablePointerDismissal onOpenChange={(next) => isPending || onOpenChange(next)}>
      <MemoryForm
        title={m.memoryAdd()}
        storedText=""
        isPending={isPending}
        onCancel={() => onOpenChange(false)}
        onSave={onCreate}
      />
    </Dialog>
  )
}

interface MemoryEditDialogProps {
  /** Null while the dialog is closed. */
  readonly memory: AgentMemory | null
  readonly isPending: boolean
  readonly onOpenChange: (open: boolean) => void
  readonly onSave: (change: { id: string; content: string }) => void
}

export function MemoryEditDialog({ memory, isPending, onOpenChange, onSave }: MemoryEditDialogProps) {
  return (
    <Dialog open={memory !== null} disablePointerDismissal onOpenChange={(next) => isPending || onOpenChange(next)}>
      {memory !== null && (
        <MemoryForm
          key={memory.id}
          title={m.memoryEdit()}
          storedText={memory.content}
          isPending={isPending}
          onCancel={() => onOpenChange(false)}
          onSave={(content) => onSave({ id: memory.id, content })}
        />
      )}
    </Dialog>
  )
}

interface MemoryFormProps {
  readonly title: string
  readonly storedText: string
  readonly isPending: boolean
  readonly onCancel: () => void
  readonly onSave: (content: string) => void
}

function MemoryForm(props: MemoryFormProps) {
  const focusReturn = useFocusReturn()
  return (
    <DialogContent {...focusReturn} className="sm:max-w-120">
      <MemoryFormContent {...props} />
    </DialogContent>
  )
}

/** Leaves the page with the dialog, so that each opening starts anew. */
function MemoryFormContent({ title, storedText, isPending, onCancel, onSave }: MemoryFormProps) {
  const [text, setText] = useState(storedText)
  const content = text.trim()
  const isChanged = content !== storedText.trim()
  const canSave = content !== '' && isChanged && !isPending
  useDraftLeaveGuard({ dirty: isChanged, discard: onCancel })

  function submit(event: SubmitEvent): void {
    event.preventDefault()
    if (canSave) onSave(content)
  }

  return (
    <>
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
          <Button variant="ghost" disabled={isPending} onClick={onCancel}>
            {uiCancel()}
          </Button>
          <Button type="submit" disabled={!canSave}>
            {isPending && <Spinner />}
            {settingsSave()}
          </Button>
        </DialogFooter>
      </form>
    </>
  )
}
