import { createRoute } from '@tanstack/react-router'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'
import { RECORDING_ROUTE_PATH } from './start-request'

const recordingRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: RECORDING_ROUTE_PATH,
  validateSearch: ({ recordingId }): { recordingId?: string } => ({
    recordingId: typeof recordingId === 'string' && recordingId !== '' ? recordingId : undefined,
  }),
  component: screen(() => import('./page/recording-page'), 'RecordingPage'),
})

export const recordingRoutes = [recordingRoute] as const
