import { createRoute } from '@tanstack/react-router'
import { requireDesktop } from '#renderer/foundation/routing/require-desktop'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'
import { RECORDING_ROUTE_PATH } from './start-request'

const recordingRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: RECORDING_ROUTE_PATH,
  validateSearch: ({ recordingId, finish }): { recordingId?: string; finish?: true } => ({
    recordingId: typeof recordingId === 'string' && recordingId !== '' ? recordingId : undefined,
    finish: finish === true || undefined,
  }),
  component: screen(() => import('./page/recording-page'), 'RecordingPage'),
})

const recordingDockRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/recording-dock',
  beforeLoad: requireDesktop,
  component: screen(() => import('./dock/recording-dock-page'), 'RecordingDockPage'),
})

export const recordingOverlayRoutes = [recordingDockRoute] as const
export const recordingRoutes = [recordingRoute] as const
