import type { ReactNode } from 'react'
import { transcriptLabel } from '#renderer/messages/note-page'
import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderBackButton,
  SurfaceHeaderTitle,
} from '#renderer/ui/surface-header'

interface AudioWorkspaceHeaderProps {
  title: string
  actions?: ReactNode
  onClose(): void
}

export function AudioWorkspaceHeader({ title, actions, onClose }: AudioWorkspaceHeaderProps) {
  return (
    <SurfaceHeader className="ps-3">
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderBackButton onClick={onClose} />
      <SurfaceHeaderTitle>{title.trim() || transcriptLabel()}</SurfaceHeaderTitle>
      <SurfaceHeaderActions>{actions}</SurfaceHeaderActions>
    </SurfaceHeader>
  )
}
