import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SurfaceHeader, SurfaceHeaderTitle } from '#renderer/ui/surface-header'

/** The header of a list that is the page's leftmost column. */
export function BoardHeader({ title }: { title: string }) {
  return (
    <SurfaceHeader className="ps-3">
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderTitle title={title}>{title}</SurfaceHeaderTitle>
    </SurfaceHeader>
  )
}
