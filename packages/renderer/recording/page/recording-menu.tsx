import { useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { MaterialSymbolIconGraphicEq } from '#renderer/icons/audio-icons'
import { ControlIconDownload, ControlIconHistory, ControlIconRestart } from '#renderer/icons/control-icons'
import { InterfaceIconMore, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import {
  recordingDiscard,
  recordingDiscardFailed,
  recordingExport,
  recordingOthers,
} from '#renderer/messages/recording'
import { recordingListen, recordingRetryCleanup } from '#renderer/messages/recording-finish'
import { sidebarMoreOptions } from '#renderer/messages/sidebar'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { SurfaceHeaderIconButton } from '#renderer/ui/surface-header'
import { toastApi } from '#renderer/ui/toast-api'
import { isSameSlice } from '../capsule/capsule-slice'
import { useRecordingBackupExport } from '../content/use-recording-backup-export'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import { useOpenLocalRecording } from '../engine/page/use-open-local-recording'
import { hasExportableAudio } from '../engine/snapshot-rules'
import { LocalAudioDialog } from '../player/local-audio-dialog'
import { useLocalRecordings } from '../status/use-local-recordings'
import { RecordingAbandonDialog } from './recording-abandon-dialog'

const START_TIME = { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const

function selectMenuItems(snapshot: LocalRecordingSnapshot | undefined) {
  if (snapshot === undefined) return {}
  const { abandon, abandonDurable, failure, sealed, interrupted, phase, confirmedSampleCount, retentionIssue } =
    snapshot
  // The vault plays nothing while it is being captured.
  const isAtRest = sealed || interrupted || phase === 'error'
  const isKept = abandon === null || (!abandonDurable && failure !== null)
  return {
    canListen: isAtRest && isKept && confirmedSampleCount > 0,
    canExport: hasExportableAudio(snapshot),
    canDiscard: abandon === null,
    canRetry: retentionIssue !== null || abandon?.cleared === false,
  }
}

function retryCleanup(recording: LocalRecordingHandle): void {
  recording.retryRetention()
  // The engine has reported the cause.
  if (recording.getSnapshot().abandon) recording.abandon().catch(() => toastApi.error(recordingDiscardFailed()))
}

export function RecordingMenu({ recording }: { recording: LocalRecordingHandle | null }) {
  const [dialog, setDialog] = useState<'audio' | 'discard' | null>(null)
  const items = useStoreSelector(recording, selectMenuItems, isSameSlice)
  const { exportBusy, exportBackup } = useRecordingBackupExport(recording)
  const navigation = useOpenLocalRecording()
  const others = useLocalRecordings().filter((other) => {
    const { sealed, interrupted } = other.getSnapshot()
    return other !== recording && (sealed || interrupted)
  })
  if (recording === null && others.length === 0) return null

  const closeDialog = () => setDialog(null)
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger render={<SurfaceHeaderIconButton aria-label={sidebarMoreOptions()} />}>
          <InterfaceIconMore />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" data-audio-workspace="">
          {others.length > 0 && <LocalRecordingsSubmenu recordings={others} {...navigation} />}
          {items.canListen && (
            <DropdownMenuItem onClick={() => setDialog('audio')}>
              <MaterialSymbolIconGraphicEq />
              {recordingListen()}
            </DropdownMenuItem>
          )}
          {items.canExport && (
            <DropdownMenuItem disabled={exportBusy} onClick={() => void exportBackup()}>
              <ControlIconDownload />
              {recordingExport()}
            </DropdownMenuItem>
          )}
          {items.canDiscard && (
            <DropdownMenuItem variant="destructive" onClick={() => setDialog('discard')}>
              <InterfaceIconTrash />
              {recordingDiscard()}
            </DropdownMenuItem>
          )}
          {recording && items.canRetry && (
            <DropdownMenuItem onClick={() => retryCleanup(recording)}>
              <ControlIconRestart />
              {recordingRetryCleanup()}
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      {recording && <LocalAudioDialog open={dialog === 'audio'} recording={recording} onOpenChange={closeDialog} />}
      {recording && (
        <RecordingAbandonDialog open={dialog === 'discard'} recording={recording} onOpenChange={closeDialog} />
      )}
    </>
  )
}

type SubmenuProps = ReturnType<typeof useOpenLocalRecording> & { recordings: readonly LocalRecordingHandle[] }

function LocalRecordingsSubmenu({ recordings, open, pending }: SubmenuProps) {
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger disabled={pending} aria-busy={pending}>
        <ControlIconHistory />
        {recordingOthers()}
        <span className="flex-1 ps-3 text-end text-muted-foreground tabular-nums">{recordings.length}</span>
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent>
        {recordings.map((recording) => {
          const { content, createdAt } = recording.getSnapshot()
          return (
            <DropdownMenuItem key={recording.id} disabled={pending} onClick={() => void open(recording)}>
              <span className="max-w-64 truncate">
                {content.title.trim() || new Date(createdAt).toLocaleString(getCurrentLocale(), START_TIME)}
              </span>
            </DropdownMenuItem>
          )
        })}
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}
