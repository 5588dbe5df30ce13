import { MaterialSymbolIconGraphicEq } from '#renderer/icons/audio-icons'
import { useLocale } from '#renderer/messages/locale'
import { recordingEmpty } from '#renderer/messages/recording'
import { NotePageFrame } from '#renderer/notes/note-page/note-page-frame'
import { NoteSkeleton } from '#renderer/notes/note-page/note-skeleton'
import { NoteSurface, NoteSurfaceBody } from '#renderer/notes/note-page/note-surface'
import { useRecordingStartGate } from '../access/use-recording-start-gate'
import { isPagePreparing } from '../capsule/bar-view'
import { RecordingCapsule } from '../capsule/recording-capsule'
import { KeptRecordings } from './kept-recordings'
import { RecordingHeader } from './recording-header'
import { RecordingSurface } from './recording-surface'
import { useRecordingRoute } from './use-recording-route'

const CAPSULE_INSET = '104px'

export function RecordingPage() {
  useLocale()
  useRecordingStartGate()
  const state = useRecordingRoute()
  const recording = state.kind === 'ready' ? state.recording : null
  const isPreparing = isPagePreparing(state)
  const chrome = {
    cardAttributes: {
      'data-audio-workspace': '',
      'data-local-recording-state': state.kind,
      'data-readonly': recording ? undefined : '',
    },
    // Slot: a notice that replaces the capsule goes into the footer.
    overlay: <RecordingCapsule state={state} recording={recording} />,
  }
  return (
    <NotePageFrame chrome={chrome} header={<RecordingHeader recording={recording} />}>
      <NoteSurface>
        <NoteSurfaceBody bottomInset={CAPSULE_INSET}>
          {recording && <RecordingSurface key={recording.id} recording={recording} />}
          {!recording && (isPreparing ? <NoteSkeleton /> : <EmptyRecording />)}
          {!isPreparing && <KeptRecordings shown={recording} />}
        </NoteSurfaceBody>
      </NoteSurface>
    </NotePageFrame>
  )
}

function EmptyRecording() {
  return (
    <div className="flex min-h-[40vh] flex-col items-center justify-center gap-3 text-center text-sm text-muted-foreground">
      <MaterialSymbolIconGraphicEq className="size-7" />
      <p>{recordingEmpty()}</p>
    </div>
  )
}
