import { useLocation } from '@tanstack/react-router'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useLocale } from '#renderer/messages/locale'
import {
  recordingNeedsAttention,
  recordingPaused,
  recordingSavedList,
  recordingShow,
  recordingTitle,
} from '#renderer/messages/recording-status'
import { SidebarNavItem } from '#renderer/shell/sidebar-rows/sidebar-rows'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useOpenLocalRecording } from '../engine/page/use-open-local-recording'
import { recordingSourceStore } from '../engine/source-store'
import { isRecordingRoutePath, RECORDING_ROUTE_PATH } from '../start-request'
import { hasCaptureTrouble } from './capture-trouble'
import { RecordingClock } from './recording-clock'
import { useLocalRecordings } from './use-local-recordings'

function BarsGlyph({ className }: { className?: string }) {
  return (
    <svg aria-hidden="true" viewBox="0 0 18 18" className={className}>
      <path d="M4.5 7.2v3.6M9 4.2v9.6M13.5 6.2v5.6" stroke="currentColor" strokeWidth="2.5" strokeLinecap="round" />
    </svg>
  )
}

/** The way back to the unfinished recording, or else to those that exist only on this computer. */
export function SidebarRecordingStatusItem({ onItemClick }: { onItemClick(): void }) {
  useLocale()
  const recordings = useLocalRecordings()
  const recording = recordings.find((candidate) => !candidate.getSnapshot().sealed) ?? recordings.at(-1)
  const phase = useStoreSelector(recording, (snapshot) => snapshot?.phase)
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const hasTrouble = useStoreSelector(session, (snapshot) => snapshot !== undefined && hasCaptureTrouble(snapshot))
  const isShown = useLocation({ select: ({ pathname }) => isRecordingRoutePath(pathname) })
  const { open, pending } = useOpenLocalRecording(onItemClick)
  if (recording === undefined) return null

  const isHalted = phase === 'paused' || phase === 'interrupted' || phase === 'error'
  const calmLabel = isHalted ? recordingPaused() : recordingTitle()
  const unfinishedLabel = hasTrouble ? recordingNeedsAttention() : calmLabel
  return (
    <SidebarNavItem
      Icon={BarsGlyph}
      to={RECORDING_ROUTE_PATH}
      label={phase === 'sealed' ? recordingSavedList() : unfinishedLabel}
      active={isShown}
      trailing={phase !== 'sealed' && <RecordingClock recording={recording} />}
      aria-disabled={pending || undefined}
      data-tip={recordingShow()}
      className={joinClassNames(
        'sidebar-recording-status',
        phase === 'recording' && !hasTrouble && (isShown ? '[&_svg]:text-recording' : 'text-recording'),
        hasTrouble && 'text-warning [&_svg]:text-warning',
      )}
      onClick={(event) => {
        event.preventDefault()
        void open(recording)
      }}
    />
  )
}
