/*
 * Connects a notice to its behaviour: it renders the actions as buttons, runs the one that is
 * clicked and hands the result to the presentational sheet. It holds three pieces of state, for
 * the microphone menu, the discard dialog and the last refusal. A click clears the refusal and
 * goes to `runNoticeAction`, which gets callbacks to open the menu or the dialog, to collapse, or
 * to refuse with a text.
 */
import { useState } from 'react'
import { FeedbackButton } from '#renderer/feedback/feedback-entries'
import { keepFocus } from '#renderer/foundation/browser/keep-focus'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { recordingUnavailable } from '#renderer/messages/recording'
import { Button, type ButtonVariant } from '#renderer/ui/button'
import { useRecordingBackupExport } from '../content/use-recording-backup-export'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { MicrophoneSheetAction, MicrophoneSourceRow } from '../microphone/microphone-triggers'
import { RecordingAbandonDialog } from '../page/recording-abandon-dialog'
import type { NoticeActionKind, RecordingNotice } from './notice-catalogue'
import { NOTICE_ACTION_LABELS } from './notice-copy'
import { buildNoticeFeedbackTrigger } from './notice-feedback'
import { type NoticeSurface, RecordingNoticeSheet } from './notice-sheet'
import { runNoticeAction } from './run-notice-action'

/**
 * Indexed by position in `notice.actions`. The third action and later ones have no entry and
 * become 'ghost'.
 */
const VARIANTS_BY_RANK: readonly ButtonVariant[] = ['default', 'secondary']

interface RecordingNoticeSheetBodyProps {
  notice: RecordingNotice
  recording: LocalRecordingHandle | null
  surface?: NoticeSurface
  onCollapse?(): void
}

/** A notice with working actions. */
export function RecordingNoticeSheetBody(props: RecordingNoticeSheetBodyProps) {
  const { notice, recording, surface = 'sheet', onCollapse } = props
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const [refusal, setRefusal] = useState('')
  const { exportBusy, exportBackup } = useRecordingBackupExport(recording)
  // One open state for whichever microphone trigger is rendered, so `onOpenMicMenu` works without
  // knowing which of the two it is.
  const menu = { open: isMenuOpen, onOpenChange: setMenuOpen }
  const feedback = buildNoticeFeedbackTrigger(notice, recording?.id)
  // In the drawer a leading 'select-mic' is drawn as the menu trigger itself, and the separate
  // source row is then left out. Rendering both would give two menus the same open state.
  const isMenuPrimary = surface === 'drawer' && notice.actions[0] === 'select-mic'

  function run(kind: NoticeActionKind): void {
    const dialogs = { onOpenMicMenu: () => setMenuOpen(true), onRequestAbandon: () => setAsking(true) }
    // Cleared before the action runs. The other way round, a refusal reported at once would be
    // wiped.
    setRefusal('')
    // An expected refusal arrives as text through `onRefused`. A rejected promise is reported with
    // the action kind and shows a general message, so the click never ends without a visible
    // answer.
    runNoticeAction(kind, { recording, exportBackup, onCollapse, onRefused: setRefusal, ...dialogs }).catch(
      (error: unknown) => {
        reportActionFailure(error, `recording-notice:${kind}`)
        setRefusal(recordingUnavailable())
      },
    )
  }

  // Rank follows the order in the notice, with 0 as the primary. The list is reversed only when it
  // is rendered, so the primary stands last, at the end of the row, and the feedback button comes
  // before them all. For 'perm-awaiting' the primary is disabled, which leaves only cancelling.
  const buttons = notice.actions.map((kind, rank) =>
    rank === 0 && isMenuPrimary ? (
      <MicrophoneSheetAction key={kind} label={NOTICE_ACTION_LABELS[kind]()} {...menu} />
    ) : (
      <Button
        key={kind}
        data-slot="notice-sheet-action"
        variant={VARIANTS_BY_RANK[rank] ?? 'ghost'}
        className={kind === 'abandon-confirm' ? 'text-destructive hover:text-destructive' : undefined}
        disabled={(kind === 'export-backup' && exportBusy) || (rank === 0 && notice.id === 'perm-awaiting')}
        // Who writes a marker writes on after "Resume".
        onMouseDown={keepFocus}
        onClick={() => run(kind)}
      >
        {NOTICE_ACTION_LABELS[kind]()}
      </Button>
    ),
  )

  return (
    <>
      <RecordingNoticeSheet
        {...{ notice, surface, refusal, onCollapse }}
        microphoneControl={notice.supportsMicSelect && !isMenuPrimary && <MicrophoneSourceRow {...menu} />}
        actions={
          <>
            {feedback && <FeedbackButton trigger={feedback} />}
            {buttons.toReversed()}
          </>
        }
      />
      {recording && <RecordingAbandonDialog open={isAsking} recording={recording} onOpenChange={setAsking} />}
    </>
  )
}
