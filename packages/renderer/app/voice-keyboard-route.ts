import { createRoute } from '@tanstack/react-router'
import { plainFrameRoute } from './plain-frame-route'
import { screen } from './screen'

export const voiceKeyboardRoute = createRoute({
  getParentRoute: () => plainFrameRoute,
  path: '/voice-keyboard',
  component: screen(() => import('../voice-input/history/voice-keyboard-history-page'), 'VoiceKeyboardHistoryPage'),
})
