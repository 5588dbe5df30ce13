import { type SubmitEvent, useState } from 'react'
import type { FormText } from '#renderer/data/merge/form-text'
import * as m from '#renderer/messages/memory'
import { settingsSave } from '#renderer/messages/settings'
import { type KeptForm, useFormKeeping } from '#renderer/shell/leave/kept-form'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { FormFooter } from '#renderer/ui/form-footer'
import { Textarea } from '#renderer/ui/textarea'

export const MEMORY_FORM = 'memory'
export const MEMORY_FIELDS = ['content'] as const
export type MemoryForm = KeptForm<(typeof MEMORY_FIELDS)[number]>

interface MemoryDialogProps {
  readonly opened: MemoryForm
  readonly isPending: boolean
  readonly onClose: () => void
  readonly onSave: (text: FormText) => void
}

export function MemoryDialog({ opened, isPending, onClose, onSave }: MemoryDialogProps) {
  const title = opened.id === null ? m.memoryAdd() : m.memoryEdit()
  const [text, setText] = useState(opened.written.content)
  const [base, setBase] = useState(opened.stored.content)
  const focusReturn = useFocusReturn()
  const content = text.trim()
  const isChanged = content !== base.trim()
  const canSave = content !== '' && isChanged && !isPending
  const isKept = useFormKeeping(
    MEMORY_FORM,
    isChanged ? { id: opened.id, stored: { content: base }, written: { content: text } } : null,
  )
  const { close, question } = useDiscardQuestion({ isUnsaved: isChanged, isSaving: isPending, isKept, onClose })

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
          <FormFooter saveLabel={settingsSave()} canSave={canSave} isSaving={isPending} onCancel={close} />
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
