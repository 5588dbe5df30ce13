import { createRoute } from '@tanstack/react-router'
import { rootRoute } from '../../app/root-route'
import { screen } from '../../app/screen'

export const voiceInputHudRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/voice-input-hud',
  component: screen(() => import('../hud/voice-input-hud-page'), 'VoiceInputHudPage'),
})

export const voiceInputPopupRoute = createRoute({
  getParentRoute: () => rootRoute,
  path: '/voice-input-popup',
  component: screen(() => import('../popup/voice-input-popup-page'), 'VoiceInputPopupPage'),
})
