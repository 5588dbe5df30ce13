import { WorkspaceHeaderSpace } from '#renderer/shell/header/workspace-header-space'
import { SurfaceHeader, SurfaceHeaderTitle } from '#renderer/ui/surface-header'

/** The header of a list that is the page's leftmost column. */
export function BoardHeader({ title, isOverCards = false }: { title: string; isOverCards?: boolean }) {
  return (
    <SurfaceHeader className={isOverCards ? 'ps-3' : undefined}>
      <WorkspaceHeaderSpace firstVisible />
      <SurfaceHeaderTitle title={title}>{title}</SurfaceHeaderTitle>
    </SurfaceHeader>
  )
}
