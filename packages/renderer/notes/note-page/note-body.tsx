import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { formatNoteDate } from '#renderer/data/notes/formats'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { recordingLengthOf, untitledNameOf } from '#renderer/data/notes/note-display-title'
import { deleteMemo } from '#renderer/data/notes/note-writes'
import { runWhenIdle } from '#renderer/foundation/browser/run-when-idle'
import { useStore } from '#renderer/foundation/browser/use-store'
import { MemoDraftRecoveryNotice } from '#renderer/memos/editor/memo-draft-recovery-notice'
import type { MemoSaveController } from '#renderer/memos/editor/memo-save-state'
import type { MemoSaves } from '#renderer/memos/editor/memo-saves'
import { removeMemoFromNoteDetail } from '#renderer/memos/editor/note-detail-updates'
import { applyNoteChange, NOTE_TITLE_ID } from '#renderer/memos/editor/note-persistence'
import { useSaveSnapshot, useUnlistedMemoIds } from '#renderer/memos/editor/use-memo-saves'
import { NoteDate } from '#renderer/memos/note-frame/note-date'
import { NoteSurface, NoteSurfaceBody } from '#renderer/memos/note-frame/note-surface'
import { NoteTitle, NoteTitleField } from '#renderer/memos/note-frame/note-title-field'
import { MemoList, type MemoListHandle } from '#renderer/memos/timeline/memo-list'
import { audioWorkspacePane, preloadAudioWorkspace } from '#renderer/recording/audio-workspace/audio-workspace-pane'
import { NoteCustodyStatus } from '#renderer/recording/note-overlay/note-custody-status'
import type { NoteOverlay } from '#renderer/recording/note-overlay/use-note-local-recording-overlay'
import { usePageStack } from '#renderer/shell/page-stack'
import { MemoRecoveryList } from './memo-recovery-list'
import { NoteAttachments } from './note-attachments'
import type { NoteSlotProps } from './note-slots'
import { findSought, soughtText } from './sought-text'

interface NoteBodyProps extends NoteSlotProps {
  saves: MemoSaves
  /** What a recording on this machine has yet to send to the note. */
  custody: NoteOverlay
  initialFocus?: 'title' | 'memo'
  onAddAttachment(): void
  onPasteFiles: ((files: File[]) => void) | undefined
}

export function NoteBody({ saves, custody, initialFocus, onAddAttachment, onPasteFiles, ...slotProps }: NoteBodyProps) {
  const { token, noteId, note, readOnly } = slotProps

  const client = useQueryClient()
  const pageStack = usePageStack()
  const [viewport, setViewport] = useState<HTMLElement | null>(null)
  const memoList = useRef<MemoListHandle>(null)
  const title = saves.find(NOTE_TITLE_ID)
  const shownIds = new Set([NOTE_TITLE_ID, ...note.timeline.map(({ id }) => id), ...useUnlistedMemoIds(saves)])
  const hasAudio = note.audioNotes.length > 0
  const untitledName = untitledNameOf(recordingLengthOf(note))

  useEffect(() => {
    if (hasAudio) runWhenIdle(preloadAudioWorkspace)
  }, [hasAudio])

  function openAudio(audio: NoteAudio, start?: { seconds: number }): void {
    const pane = { audio, noteId, title: note.meta.title, isShareSource: false, allowMemoEditing: !readOnly, start }
    pageStack.push(audioWorkspacePane(pane))
  }

  const sought = useStore(soughtText)
  useEffect(() => {
    if (sought?.noteId !== noteId) return
    soughtText.set(null)
    const found = findSought(sought.text, note.meta.title, note.timeline, note.audioNotes)
    if (found?.audio) openAudio(found.audio, found)
    else pageStack.pop()
    if (found?.memoId) memoList.current?.showWords(found.memoId, found.words)
  })

  async function removeMemo(memoId: string): Promise<void> {
    await deleteMemo(token, { noteId, memoId })
    applyNoteChange({ client, token, noteId }, (cached) => removeMemoFromNoteDetail(cached, memoId))
  }

  return (
    <NoteSurface onPasteFiles={onPasteFiles}>
      <NoteSurfaceBody viewportRef={setViewport} scrollId={noteId}>
        {title === undefined || custody.locks.title ? (
          <NoteTitle title={note.meta.title} untitledName={untitledName} />
        ) : (
          <SavedTitleField
            noteId={noteId}
            controller={title}
            untitledName={untitledName}
            autoFocus={initialFocus === 'title'}
            onEnter={() => memoList.current?.continueWriting()}
          />
        )}
        <NoteDate>{formatNoteDate(note.meta.createTime)}</NoteDate>
        <NoteCustodyStatus status={custody.status} onRetry={custody.retry} />
        <MemoRecoveryList token={token} noteId={noteId} memoIds={readOnly ? undefined : shownIds} />
        <NoteAttachments {...slotProps} onOpenAudio={openAudio} onAddAttachment={onAddAttachment} />
        <MemoList
          ref={memoList}
          entries={note.timeline}
          saves={saves}
          viewport={viewport}
          allowMemoEditing={!readOnly}
          readOnlyMemoIds={custody.locks.memoIds}
          initialEditing={initialFocus === 'memo'}
          note={{ noteId, memos: note.memos }}
          onDeleteMemo={removeMemo}
          onOpenAudio={openAudio}
        />
      </NoteSurfaceBody>
    </NoteSurface>
  )
}

interface SavedTitleFieldProps {
  noteId: string
  untitledName: string
  controller: MemoSaveController
  autoFocus: boolean
  onEnter(): void
}

function SavedTitleField({ controller, ...props }: SavedTitleFieldProps) {
  const { value } = useSaveSnapshot(controller)
  return (
    <>
      <NoteTitleField
        {...props}
        value={value.content}
        onChange={(content) => controller.change({ content })}
        onDone={() => void controller.flush()}
      />
      <MemoDraftRecoveryNotice controller={controller} isTitle />
    </>
  )
}
