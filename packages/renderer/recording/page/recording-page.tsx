import { type CSSProperties, useState } from 'react'
import { shouldOfferAppDownload } from '#renderer/foundation/browser/app-download'
import { MaterialSymbolIconGraphicEq } from '#renderer/icons/audio-icons'
import { NotePageFrame } from '#renderer/memos/note-frame/note-page-frame'
import { NoteSkeleton } from '#renderer/memos/note-frame/note-skeleton'
import { NoteSurface, NoteSurfaceBody } from '#renderer/memos/note-frame/note-surface'
import { useLocale } from '#renderer/messages/locale'
import { recordingEmptyMessage, recordingEmptyTitle, recordingNoteHint } from '#renderer/messages/recording'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { useRecordingStartGate } from '../access/use-recording-start-gate'
import { addAttachments } from '../attachments/add-attachments'
import { isPagePreparing } from '../capsule/bar-view'
import { RecordingCapsule } from '../capsule/recording-capsule'
import { RecordingHeader } from './recording-header'
import { RecordingSurface } from './recording-surface'
import { useRecordingRoute } from './use-recording-route'

export function RecordingPage() {
  useLocale()
  useRecordingStartGate()
  const [viewport, setViewport] = useState<HTMLElement | null>(null)
  const { state, isOpening } = useRecordingRoute()
  const recording = state.kind === 'ready' ? state.recording : null
  const isPreparing = isOpening || isPagePreparing(state)
  const chrome = {
    cardAttributes: {
      'data-audio-workspace': '',
      'data-local-recording-state': state.kind,
      'data-readonly': recording ? undefined : '',
    },
    cardStyle: { '--recording-note-hint': JSON.stringify(recordingNoteHint()) } as CSSProperties,
    footer: <RecordingCapsule key={recording?.id} state={state} recording={recording} />,
  }
  return (
    <NotePageFrame chrome={chrome} header={<RecordingHeader recording={recording} />}>
      <NoteSurface
        data-recording-surface=""
        tabIndex={-1}
        className="outline-none"
        onPasteFiles={(files) => {
          if (recording?.getSnapshot().abandon === null) void addAttachments(recording, files)
        }}
      >
        <NoteSurfaceBody viewportRef={setViewport}>
          {recording && <RecordingSurface key={recording.id} recording={recording} viewport={viewport} />}
          {!recording && (isPreparing ? <NoteSkeleton /> : <EmptyRecording />)}
        </NoteSurfaceBody>
      </NoteSurface>
    </NotePageFrame>
  )
}

function EmptyRecording() {
  // In such a browser a notice leads to the application instead.
  if (shouldOfferAppDownload()) return null
  return (
    <PageEmptyState
      className="min-h-[60vh]"
      icon={<MaterialSymbolIconGraphicEq />}
      title={recordingEmptyTitle()}
      message={recordingEmptyMessage()}
    />
  )
}
