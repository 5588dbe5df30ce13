import type { ReactNode } from 'react'
import { transcriptLabel } from '#renderer/messages/note-page'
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
      <SurfaceHeaderBackButton onClick={onClose} />
      <SurfaceHeaderTitle>{title.trim() || transcriptLabel()}</SurfaceHeaderTitle>
      <SurfaceHeaderActions>{actions}</SurfaceHeaderActions>
    </SurfaceHeader>
  )
}
