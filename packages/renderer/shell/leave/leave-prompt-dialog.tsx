/*
 * Turns the id of a leave prompt into an alert dialog and passes the user's answer back to the
 * leave run that asked. A table gives each id its texts and up to three choices, and the dialog
 * adds a stay button to every layout. A choice button hands its action to `choose`, which resolves
 * the run's pending `ask`; the stay button and a dismissal call `stay` instead. The run opens
 * "waiting" and "upload-cancelling" with `show`, whose `choose` does nothing, so those two layouts
 * hold no choice.
 */
import { type RefObject, useEffect, useRef } from 'react'
import * as m from '#renderer/messages/leave'
import { useLocale } from '#renderer/messages/locale'
import { noticeFullTitle } from '#renderer/messages/recording-notices'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Spinner } from '#renderer/ui/spinner'
import type { OpenPrompt } from './open-prompts'
import type { LeaveAction, LeavePromptId } from './run-content-leave'

/**
 * A function and not a string, because the table below is built once at load while the text is
 * looked up at each render.
 */
type Text = () => string
type Choice = { readonly action: LeaveAction; readonly label: Text }

interface PromptLayout {
  readonly title: Text
  readonly description: Text
  /**
   * Adds a spinner to the title and disables nothing: "upload-waiting" is busy and still lets the
   * user cancel.
   */
  readonly busy?: boolean
  readonly destructive?: Choice
  readonly secondary?: Choice
  readonly primary?: Choice
}

const cancelUploads: Choice = { action: 'cancel-upload', label: m.leaveCancelUploads }

/**
 * The record type demands a layout for each id, but not that an action suits its prompt. The run
 * takes an unexpected action for its fallback: after a failed save anything but "discard" or
 * "keep" tries again, and for drafts anything but "keep" discards them.
 */
export const CONTENT_LEAVE_PROMPTS: Readonly<Record<LeavePromptId, PromptLayout>> = {
  waiting: { title: m.leaveWaitingTitle, description: m.leaveWaitingDescription, busy: true },
  failed: {
    title: m.leaveFailedTitle,
    description: m.leaveFailedDescription,
    destructive: { action: 'discard', label: m.leaveDiscard },
    primary: { action: 'retry', label: uiRetry },
  },
  kept: {
    title: m.leaveKeptTitle,
    description: m.leaveKeptDescription,
    secondary: { action: 'retry', label: uiRetry },
    primary: { action: 'keep', label: m.leaveKeep },
  },
  draft: {
    title: m.leaveDraftTitle,
    description: m.leaveDraftDescription,
    destructive: { action: 'discard', label: m.leaveDiscardDraft },
  },
  'draft-kept': {
    title: m.leaveKeptTitle,
    description: m.leaveKeptDraftDescription,
    destructive: { action: 'discard', label: m.leaveDiscardDraft },
    primary: { action: 'keep', label: m.leaveKeep },
  },
  recording: {
    title: m.leaveRecordingTitle,
    description: m.leaveRecordingDescription,
    primary: { action: 'end-recording', label: m.leaveEndRecording },
  },
  'recording-disk-full': {
    title: noticeFullTitle,
    description: m.leaveDiskFullDescription,
    secondary: { action: 'retry', label: uiRetry },
    primary: { action: 'keep', label: m.leaveAnyway },
  },
  upload: {
    title: m.leaveUploadTitle,
    description: m.leaveUploadDescription,
    destructive: cancelUploads,
    primary: { action: 'wait', label: m.leaveWait },
  },
  'upload-waiting': {
    title: m.leaveUploadTitle,
    description: m.leaveUploadWaitingDescription,
    busy: true,
    destructive: cancelUploads,
  },
  'upload-cancelling': { title: m.leaveUploadTitle, description: m.leaveUploadCancellingDescription, busy: true },
  'upload-failed': {
    title: m.leaveUploadTitle,
    description: m.leaveUploadFailedDescription,
    destructive: cancelUploads,
  },
}

export function LeavePromptDialog({ prompt }: { prompt: OpenPrompt }) {
  // The dialog stays mounted while one prompt replaces another, as when "retry" turns "failed"
  // into "waiting", so `initialFocus` covers the opening only and the effect moves the focus for
  // later prompts.
  const stayRef = useRef<HTMLButtonElement>(null)
  useLocale()
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new prompt starts on the button that loses nothing
  useEffect(() => stayRef.current?.focus(), [prompt])
  // `open` is constant, so a dismissal closes nothing by itself: it calls `stay`, and the dialog
  // goes once the prompt has left the store.
  return (
    <Dialog open disablePointerDismissal onOpenChange={prompt.stay}>
      <DialogContent role="alertdialog" showCloseButton={false} initialFocus={stayRef} className="z-drawer-confirm">
        <ContentLeavePrompt {...prompt} stayRef={stayRef} />
      </DialogContent>
    </Dialog>
  )
}

function ContentLeavePrompt({
  id,
  choose,
  stay,
  stayRef,
}: OpenPrompt & { stayRef: RefObject<HTMLButtonElement | null> }) {
  const { title, description, busy, destructive, secondary, primary } = CONTENT_LEAVE_PROMPTS[id]
  return (
    <>
      <DialogHeader>
        <DialogTitle className="flex items-center gap-2">
          {busy && <Spinner aria-hidden className="size-3.5" />}
          {title()}
        </DialogTitle>
        <DialogDescription>{description()}</DialogDescription>
      </DialogHeader>
      <DialogFooter>
        {destructive && (
          <Button variant="destructive" className="sm:me-auto" onClick={() => choose(destructive.action)}>
            {destructive.label()}
          </Button>
        )}
        {secondary && (
          <Button variant="outline" className="sm:me-auto" onClick={() => choose(secondary.action)}>
            {secondary.label()}
          </Button>
        )}
        <Button ref={stayRef} variant="ghost" onClick={stay}>
          {m.leaveStay()}
        </Button>
        {primary && <Button onClick={() => choose(primary.action)}>{primary.label()}</Button>}
      </DialogFooter>
    </>
  )
}
