import { createRoute, redirect } from '@tanstack/react-router'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { requireDesktop } from '#renderer/foundation/routing/require-desktop'
import { rootRoute } from '#renderer/foundation/routing/root-route'
import { screen } from '#renderer/foundation/routing/screen'
import { workspaceRoute } from '#renderer/shell/workspace-route'

const voiceInputHudRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/voice-input-hud',
  beforeLoad: requireDesktop,
  component: screen(() => import('./hud/voice-input-hud-page'), 'VoiceInputHudPage'),
})

const voiceInputPopupRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/voice-input-popup',
  beforeLoad: requireDesktop,
  component: screen(() => import('./popup/voice-input-popup-page'), 'VoiceInputPopupPage'),
})

const voiceKeyboardRoute = createRoute({
  getParentRoute: () => workspaceRoute,
  path: '/voice-keyboard',
  beforeLoad() {
    // An ordinary browser has no voice keyboard.
    if (getDesktopBridge() === null) throw redirect({ to: '/boards', replace: true })
  },
  component: screen(() => import('./history/voice-keyboard-history-page'), 'VoiceKeyboardHistoryPage'),
})

export const voiceInputOverlayRoutes = [voiceInputHudRoute, voiceInputPopupRoute] as const
export const voiceInputRoutes = [voiceKeyboardRoute] as const
