import { type ReactNode, useEffect } from 'react'
import { ErrorSurfaceFeedbackButton } from '#renderer/feedback/feedback-entries'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { reportActionFailure } from '#renderer/foundation/errors/report-action-failure'
import { InterfaceIconNote, InterfaceIconOffline } from '#renderer/icons/interface-icons'
import { NotePageFrame } from '#renderer/memos/note-frame/note-page-frame'
import { NoteSurface, NoteSurfaceBody } from '#renderer/memos/note-frame/note-surface'
import * as m from '#renderer/messages/note-page'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { RetryButton } from '#renderer/ui/retry-button'
import { MemoRecoveryList } from './memo-recovery-list'
import { NoteHeader } from './note-header'

interface NoteDetailErrorProps {
  token: string
  noteId: string
  error: unknown
  headerLeading: ReactNode
  appearance?: 'page' | 'column'
  onRetry(): void
}

/** Stands for a note that did not load. Its drafts stay within reach. */
export function NoteDetailError({
  token,
  noteId,
  error,
  headerLeading,
  appearance = 'page',
  onRetry,
}: NoteDetailErrorProps) {
  useEffect(() => reportActionFailure(error, 'detail', { noteId }), [error, noteId])
  const isGone = isNotFoundError(error)
  const isPage = appearance === 'page'
  const icon = isGone ? <InterfaceIconNote /> : <InterfaceIconOffline />
  return (
    <NotePageFrame header={<NoteHeader leading={headerLeading} />}>
      <NoteSurface>
        <NoteSurfaceBody>
          <div role="alert" className="flex flex-col items-center pt-[16vh] pb-4">
            {isPage && <img src="/assets/images/spaceship.png" alt="" className="h-32" />}
            <PageEmptyState
              className="min-h-0"
              icon={!isPage && icon}
              title={isGone ? m.noteGoneTitle() : m.noteLoadFailedTitle()}
              message={isGone ? m.noteGoneMessage() : m.noteLoadFailedMessage()}
              action={
                <div className="flex flex-wrap justify-center gap-2">
                  <RetryButton variant={isGone ? 'outline' : 'default'} onClick={onRetry} />
                  <ErrorSurfaceFeedbackButton variant="inline-compact" />
                </div>
              }
            />
          </div>
          <MemoRecoveryList token={token} noteId={noteId} />
        </NoteSurfaceBody>
      </NoteSurface>
    </NotePageFrame>
  )
}
