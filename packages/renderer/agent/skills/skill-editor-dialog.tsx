/*
 * Edits a new or existing skill in a dialog and keeps the unsaved text from being lost. The draft
 * is compared with the stored values; while they differ, it is handed to the form keeping and
 * closing asks first. Saving passes the trimmed draft on with the instruction's starting text and
 * a slot that remembers what was sent. On success the dialog closes before the parent hears of the
 * saved skill; on failure it stays open with the text and the error.
 */
import { type FormEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { describeAgentError } from '#renderer/data/agent/agent-client-error'
import type { FormText } from '#renderer/data/merge/form-text'
import type { Sent, SentSlot } from '#renderer/foundation/changes/send-once'
import * as m from '#renderer/messages/skills'
import { useFormKeeping } from '#renderer/shell/leave/kept-form'
import { useDiscardQuestion } from '#renderer/shell/leave/use-discard-question'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Field, FieldDescription, FieldLabel } from '#renderer/ui/field'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { FormFooter } from '#renderer/ui/form-footer'
import { Input } from '#renderer/ui/input'
import { Textarea } from '#renderer/ui/textarea'
import type { AgentSkillDetail, SkillDraft } from '#shared/backend-api/agent-skills'

/**
 * Names this form to the form keeping, so whatever restores a kept text has to use the same name.
 */
export const SKILL_FORM = 'skill'
export const SKILL_FIELDS = ['name', 'description', 'instruction'] as const

export interface OpenedSkill {
  /** Null for a new one. */
  readonly skill: (SkillDraft & Pick<AgentSkillDetail, 'id'>) | null
  /** What was in the form when a session ended, and what had been sent of it. */
  readonly written?: SkillDraft
  readonly sent?: Sent<SkillDraft> | undefined
}

interface SkillEditorDialogProps extends OpenedSkill {
  /** Rejects when the skill was not saved. */
  onSave(draft: SkillDraft, instruction: FormText, slot: SentSlot<SkillDraft>): Promise<AgentSkillDetail>
  /**
   * Called after onClose, when the dialog is already gone.
   */
  onSaved(skill: AgentSkillDetail): void
  onClose(): void
}

/**
 * Name and description lose their outer spaces, so ' Notes ' is saved as 'Notes'. The instruction
 * goes out exactly as typed.
 */
const asSaved = (draft: SkillDraft): SkillDraft => ({
  ...draft,
  name: draft.name.trim(),
  description: draft.description.trim(),
})

/** Render it inside a leave scope, which asks before its text is lost. */
export function SkillEditorDialog({ skill, written, onSave, onSaved, onClose, ...kept }: SkillEditorDialogProps) {
  const { name = '', description = '' } = skill ?? {}
  // State, unlike name and description, because showBoth can replace the text that the draft is
  // compared with during a save.
  const [instruction, setInstruction] = useState(skill?.instruction ?? '')
  // Text restored from an earlier session wins over the stored skill. The form then starts dirty
  // if the two differ.
  const [draft, setDraft] = useState<SkillDraft>(written ?? { name, description, instruction })
  const [sent, setSent] = useState(kept.sent)
  const [error, setError] = useState<unknown>(null)
  const [isSaving, setIsSaving] = useState(false)
  const focusReturn = useFocusReturn()

  // Compares the untrimmed text, so a single added space already counts as a change.
  const isDirty = draft.name !== name || draft.description !== description || draft.instruction !== instruction
  // The description may be empty. A name or an instruction of nothing but spaces does not count as
  // filled in.
  const isComplete = draft.name.trim() !== '' && draft.instruction.trim() !== ''
  const change = (fields: Partial<SkillDraft>) => setDraft({ ...draft, ...fields })
  const stored = { name, description, instruction }
  // Null while nothing differs from the stored skill, so there is nothing to keep. An id of null
  // stands for a new skill.
  const isKept = useFormKeeping(SKILL_FORM, isDirty ? { id: skill?.id ?? null, stored, written: draft, sent } : null)
  const { close, question } = useDiscardQuestion({ isUnsaved: isDirty, isSaving, isKept, onClose })

  // Puts the combined text in the field and makes the stored one the new base. If the base was
  // 'A', the stored text is now 'B' and the combined one 'A B', the form is still dirty, but
  // measured against 'B'.
  function showBoth(both: string, stored: string): void {
    change({ instruction: both })
    setInstruction(stored)
  }

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault()
    // The form can also be submitted from the keyboard, so a second submit during a save is
    // stopped here.
    if (!isComplete || isSaving) return
    setIsSaving(true)
    setError(null)
    const slot = {
      get current() {
        return sent
      },
      // It is on disk before the request goes out.
      set current(next) {
        // Renders before the setter returns, so the form keeping has already been given the new
        // value when onSave continues. An ordinary state update could come later than the request.
        flushSync(() => setSent(next))
      },
    }
    try {
      // The base is the text that the editing began from, which lets onSave tell the user's
      // changes from those made elsewhere.
      const saved = await onSave(asSaved(draft), { text: draft.instruction, base: instruction, showBoth }, slot)
      // While the text is still here, the page cannot go anywhere without asking about it.
      flushSync(onClose)
      onSaved(saved)
    } catch (cause) {
      // The draft and what was sent stay in state, so the next attempt starts with both. The
      // saving flag is cleared only here, because success removes the dialog.
      setError(cause)
      setIsSaving(false)
    }
  }

  return (
    <Dialog open onOpenChange={close}>
      <DialogContent className="sm:max-w-140" {...focusReturn}>
        <form className="flex min-h-0 flex-col gap-4" onSubmit={(event) => void save(event)}>
          <DialogHeader>
            <DialogTitle>{skill === null ? m.skillNewTitle() : m.skillEditTitle()}</DialogTitle>
          </DialogHeader>
          <Field>
            <FieldLabel>{m.skillName()}</FieldLabel>
            <Input
              required
              autoComplete="off"
              maxLength={80}
              readOnly={isSaving}
              value={draft.name}
              onChange={({ currentTarget }) => change({ name: currentTarget.value })}
            />
          </Field>
          <Field>
            <FieldLabel>{m.skillDescription()}</FieldLabel>
            <Input
              autoComplete="off"
              readOnly={isSaving}
              value={draft.description}
              onChange={({ currentTarget }) => change({ description: currentTarget.value })}
            />
            <FieldDescription>{m.skillDescriptionHint()}</FieldDescription>
          </Field>
          <Field>
            <FieldLabel>{m.skillInstruction()}</FieldLabel>
            <Textarea
              required
              readOnly={isSaving}
              value={draft.instruction}
              className="max-h-[40dvh] min-h-40"
              onChange={({ currentTarget }) => change({ instruction: currentTarget.value })}
            />
            <FieldDescription>{m.skillInstructionHint()}</FieldDescription>
          </Field>
          {error !== null && (
            <p role="alert" className="text-xs text-destructive">
              {m.skillNotSaved()} {describeAgentError(error)}
            </p>
          )}
          <FormFooter saveLabel={m.skillSave()} canSave={isComplete && isDirty} isSaving={isSaving} onCancel={close} />
        </form>
        {question}
      </DialogContent>
    </Dialog>
  )
}
