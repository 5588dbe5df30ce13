import { useState } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import { ControlIconDownload } from '#renderer/icons/control-icons'
import { InterfaceIconMore, InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { recordingDiscard, recordingExport } from '#renderer/messages/recording'
import { recordingTitle } from '#renderer/messages/recording-status'
import { sidebarMoreOptions } from '#renderer/messages/sidebar'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderIconButton,
  SurfaceHeaderTitle,
} from '#renderer/ui/surface-header'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { hasExportableAudio } from '../engine/snapshot-rules'
import { exportRecording } from './export-recording'
import { RecordingAbandonDialog } from './recording-abandon-dialog'

export function RecordingHeader({ recording }: { recording: LocalRecordingHandle | null }) {
  return (
    <SurfaceHeader>
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderTitle>{recordingTitle()}</SurfaceHeaderTitle>
      <SurfaceHeaderActions>
        {/* Slot: the button that adds attachments. */}
        {recording && <RecordingMenu key={recording.id} recording={recording} />}
      </SurfaceHeaderActions>
    </SurfaceHeader>
  )
}

function RecordingMenu({ recording }: { recording: LocalRecordingHandle }) {
  const [isAsking, setAsking] = useState(false)
  const canExport = useStoreSelector(recording, hasExportableAudio)
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger render={<SurfaceHeaderIconButton aria-label={sidebarMoreOptions()} />}>
          <InterfaceIconMore />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem disabled={!canExport} onClick={() => void exportRecording(recording)}>
            <ControlIconDownload />
            {recordingExport()}
          </DropdownMenuItem>
          <DropdownMenuItem variant="destructive" onClick={() => setAsking(true)}>
            <InterfaceIconTrash />
            {recordingDiscard()}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <RecordingAbandonDialog open={isAsking} recording={recording} onOpenChange={setAsking} />
    </>
  )
}
