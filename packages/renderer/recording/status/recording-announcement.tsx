import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useLocale } from '#renderer/messages/locale'
import { recordingPaused, recordingTitle } from '#renderer/messages/recording-status'
import { useLocalRecordings } from './use-local-recordings'

/** Says that a recording has started, has paused or goes on, wherever the user is. */
export function RecordingAnnouncement() {
  useLocale()
  const recording = useLocalRecordings().find((candidate) => !candidate.getSnapshot().sealed)
  const phase = useStoreSelector(recording, (snapshot) => snapshot?.phase)
  const isHalted = phase === 'paused' || phase === 'interrupted' || phase === 'error'
  return (
    <output className="sr-only">
      {phase === 'recording' && recordingTitle()}
      {isHalted && recordingPaused()}
    </output>
  )
}
