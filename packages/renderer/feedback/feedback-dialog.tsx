/*
 * Shows one report session as a form with a topic, a note, a preview and buttons to export or
 * send. Topic and note live in local state that starts from the session, while the busy flags and
 * the notice are read from the session on each render. Closing, exporting, sending and keeping the
 * note all go through the shared page feedback; the form itself never changes the session.
 */
import { Dialog as BaseDialog } from '@base-ui/react/dialog'
import { useRef, useState } from 'react'
import * as m from '#renderer/messages/feedback'
import { Button } from '#renderer/ui/button'
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Field, FieldLabel } from '#renderer/ui/field'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { Spinner } from '#renderer/ui/spinner'
import { Textarea } from '#renderer/ui/textarea'
import { FEEDBACK_TAGS_BY_SCENE, type FeedbackIssueTag } from '#shared/diagnostic-feedback/feedback-terms'
import { FeedbackPreview } from './feedback-preview'
import type { FeedbackSession } from './feedback-sessions'
import { pageFeedback } from './page-feedback'

/**
 * Holds the message functions, not their texts; the form calls the matching one while it renders.
 */
const NOTICES = {
  'submit-failed': m.feedbackSubmitFailed,
  'export-failed': m.feedbackExportFailed,
  exported: m.feedbackExported,
}

/** The form of a problem report. Other dialogs leave the Escape key to it while it is open. */
export function FeedbackDialog({ session }: { session: FeedbackSession }) {
  const { sessionId, isSubmitting, isExporting, notice } = session
  // The initial values count only at mount. To show another session, the owner has to mount a new
  // form, for example by a key, or the old topic and note remain.
  const [selectedTag, setSelectedTag] = useState(session.initialTag)
  const [note, setNote] = useState(session.initialNote)
  const noteField = useRef<HTMLTextAreaElement>(null)
  const { initialFocus, finalFocus } = useFocusReturn()
  // Rebuilt on each render, so the preview and both buttons work with the same current topic and
  // note.
  const answer = { sessionId, selectedTag, note }
  // Either task disables both buttons, so an export and a submission cannot be started side by
  // side from here. The spinner shows only in the button whose task runs.
  const isBusy = isSubmitting || isExporting

  // The hook's own function has to run as well, but its result is dropped: the focus goes to the
  // note.
  function focusNote(): HTMLElement | null {
    initialFocus()
    return noteField.current
  }

  // The state drives the text field, and the second call hands each edit to the page feedback
  // together with its session. The topic is not handed on like this; it leaves the form only
  // within an answer.
  function write(text: string): void {
    setNote(text)
    pageFeedback.keepNote(session, text)
  }

  // `open` is fixed, so the dialog shows as long as it is mounted, and a request to close only
  // informs the page feedback. A click outside does not close it.
  return (
    <BaseDialog.Root open disablePointerDismissal onOpenChange={() => pageFeedback.closeFeedbackSession(session)}>
      <DialogContent data-slot="diagnostic-feedback-dialog" initialFocus={focusNote} finalFocus={finalFocus}>
        <DialogHeader>
          <DialogTitle>{m.feedbackReport()}</DialogTitle>
          <DialogDescription>{m.feedbackDescription()}</DialogDescription>
        </DialogHeader>
        <TopicPicker tags={FEEDBACK_TAGS_BY_SCENE[session.scene]} selectedTag={selectedTag} onSelect={setSelectedTag} />
        <Field>
          <FieldLabel>{m.feedbackNote()}</FieldLabel>
          <Textarea
            ref={noteField}
            value={note}
            placeholder={m.feedbackNoteHint()}
            className="max-h-48 min-h-24"
            onChange={({ target }) => write(target.value)}
          />
        </Field>
        <FeedbackPreview answer={answer} />
        <output
          className={`text-xs empty:hidden ${notice === 'exported' ? 'text-muted-foreground' : 'text-destructive'}`}
        >
          {notice && NOTICES[notice]()}
        </output>
        <DialogFooter>
          <Button variant="ghost" disabled={isBusy} onClick={() => void pageFeedback.exportFeedbackSession(answer)}>
            {isExporting && <Spinner />}
            {m.feedbackExport()}
          </Button>
          <Button disabled={isBusy} onClick={() => void pageFeedback.submitFeedbackSession(answer)}>
            {isSubmitting && <Spinner />}
            {m.feedbackSend()}
          </Button>
        </DialogFooter>
      </DialogContent>
    </BaseDialog.Root>
  )
}

interface TopicPickerProps {
  tags: readonly FeedbackIssueTag[]
  /**
   * Null leaves all topics unchecked.
   */
  selectedTag: FeedbackIssueTag | null
  onSelect(tag: FeedbackIssueTag): void
}

function TopicPicker({ tags, selectedTag, onSelect }: TopicPickerProps) {
  // The radio inputs are hidden from sight but stay in the page, so the browser still handles
  // focus and arrow keys for the group through their shared name. The label draws the checked and
  // focused states.
  return (
    <fieldset>
      <legend className="mb-1.5 text-xs font-medium">{m.feedbackTopic()}</legend>
      <div className="flex flex-wrap gap-1.5">
        {tags.map((tag) => (
          <label
            key={tag}
            className="flex h-7 items-center rounded-full bg-foreground/6 px-3 text-xs outline-offset-2 outline-ring hover:bg-foreground/10 has-checked:bg-accent has-checked:text-accent-foreground has-checked:inset-ring-1 has-checked:inset-ring-foreground/60 has-focus-visible:outline-2"
          >
            <input
              type="radio"
              name="feedback-topic"
              className="sr-only"
              checked={tag === selectedTag}
              onChange={() => onSelect(tag)}
            />
            {m.FEEDBACK_TAG_LABELS[tag]()}
          </label>
        ))}
      </div>
    </fieldset>
  )
}
