import { recordingTitle } from '#renderer/messages/recording-status'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SurfaceHeader, SurfaceHeaderActions, SurfaceHeaderTitle } from '#renderer/ui/surface-header'
import { AddAttachmentsButton } from '../attachments/add-attachments-button'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { RecordingMenu } from './recording-menu'

export function RecordingHeader({ recording }: { recording: LocalRecordingHandle | null }) {
  return (
    <SurfaceHeader>
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderTitle>{recordingTitle()}</SurfaceHeaderTitle>
      <SurfaceHeaderActions key={recording?.id}>
        <AddAttachmentsButton recording={recording} />
        <RecordingMenu recording={recording} />
      </SurfaceHeaderActions>
    </SurfaceHeader>
  )
}
