import { connectorsRoutes } from '#renderer/agent/connectors/routes'
import { mcpAccessRoutes } from '#renderer/agent/mcp-access/routes'
import { schedulesRoutes } from '#renderer/agent/schedules/routes'
import { skillsRoutes } from '#renderer/agent/skills/routes'
import { authRoutes } from '#renderer/auth/routes'
import { calendarRoutes } from '#renderer/calendar/routes'
import { chatRoutes } from '#renderer/chat/routes'
import { authenticatedRoute } from '#renderer/foundation/routing/require-session'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import { kitRoutes, kitWorkspaceRoutes } from '#renderer/kit/routes'
import { notesRoutes } from '#renderer/notes/routes'
import { oauthRoutes } from '#renderer/oauth/routes'
import { recordingOverlayRoutes, recordingRoutes } from '#renderer/recording/routes'
import { settingsRoute } from '#renderer/settings/routes'
import { workspaceRoute } from '#renderer/shell/workspace-route'
import { permissionRoutes } from '#renderer/voice-input/permission-window/routes'
import { voiceInputOverlayRoutes, voiceInputRoutes } from '#renderer/voice-input/routes'
import { contentWindowRoute } from '#renderer/workspace/content-windows/routes'
import { landingRoute } from './landing-route'

workspaceRoute.update({
  component: screen(() => import('#renderer/workspace/signed-in/authenticated-layout'), 'AuthenticatedLayout'),
  pendingComponent: screen(() => import('#renderer/shell/app-shell-skeleton'), 'AppShellSkeleton'),
  pendingMinMs: 0,
})

settingsRoute.update({
  component: screen(() => import('#renderer/workspace/signed-in/settings-window'), 'SettingsWindow'),
})

// Each feature exports its routes as one list per parent.
const workspace = workspaceRoute.addChildren([
  ...chatRoutes,
  ...schedulesRoutes,
  ...skillsRoutes,
  ...notesRoutes,
  ...calendarRoutes,
  ...connectorsRoutes,
  ...recordingRoutes,
  ...voiceInputRoutes,
  ...kitWorkspaceRoutes,
])

const signedIn = authenticatedRoute.addChildren([workspace, contentWindowRoute, settingsRoute, ...mcpAccessRoutes])

export const routeTree = rootRoute.addChildren([
  landingRoute,
  ...authRoutes,
  ...oauthRoutes,
  ...permissionRoutes,
  ...recordingOverlayRoutes,
  ...voiceInputOverlayRoutes,
  ...kitRoutes,
  signedIn,
])
