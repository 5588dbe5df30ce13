import { useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { recordingKeptDetail } from '#renderer/messages/recording'
import { NoteTitle, NoteTitleField } from '#renderer/notes/note-page/note-title-field'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { hasExportableAudio } from '../engine/snapshot-rules'
import { RecordingClock } from '../status/recording-clock'
import { formatRecordingDate } from './recording-name'

export function RecordingSurface({ recording }: { recording: LocalRecordingHandle }) {
  const storedTitle = useStoreSelector(recording, ({ content }) => content.title)
  const isDiscarded = useStoreSelector(recording, ({ abandon }) => abandon !== null)
  const isKept = useStoreSelector(recording, (snapshot) => snapshot.sealed && hasExportableAudio(snapshot))
  // The field keeps its own text, so that typing never waits for the recording's next snapshot.
  const [title, setTitle] = useState(storedTitle)

  function rename(next: string): void {
    setTitle(next)
    recording.updateContent({ type: 'title', title: next })
  }

  return (
    <>
      {isDiscarded ? <NoteTitle title={title} /> : <NoteTitleField value={title} onChange={rename} />}
      <p className="mt-1.5 text-xs text-muted-foreground">
        {formatRecordingDate(recording.getSnapshot().createdAt)}
        {isKept && ' · '}
        {isKept && <RecordingClock recording={recording} />}
      </p>
      {isKept && <p className="mt-5 text-sm text-muted-foreground">{recordingKeptDetail()}</p>}
      {/* Slot: the attachments and the memos. */}
    </>
  )
}
