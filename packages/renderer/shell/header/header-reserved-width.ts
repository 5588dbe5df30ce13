import { HEADER } from '../columns/column-sizes'
import type { WorkspaceLayoutRecord } from '../columns/workspace-layout'

type Workspace = Pick<
  WorkspaceLayoutRecord,
  'isMobile' | 'navigationEnabled' | 'navigationWidth' | 'navigationChrome' | 'header' | 'layout'
>

/** How much of the first page header the window controls and the floating buttons cover. */
export function computeHeaderReservedWidth(workspace: Workspace | null, { includeTuckedToggle = false } = {}): number {
  if (workspace === null || workspace.isMobile) return 0
  const { header, navigationChrome, navigationWidth, layout } = workspace
  if (!workspace.navigationEnabled) {
    const hasNativeControls = navigationChrome.windowDragBand && header.brandWidth === HEADER.NATIVE_CONTROLS_WIDTH
    return hasNativeControls ? HEADER.NATIVE_CONTROLS_WIDTH + HEADER.GAP : 0
  }
  const tuckedToggle = includeTuckedToggle && !header.toggle ? HEADER.TOGGLE_WIDTH : 0
  const beside = layout?.sidePresentation === 'overlay' ? 0 : navigationWidth
  return Math.max(0, header.width + tuckedToggle + HEADER.GAP - beside)
}
