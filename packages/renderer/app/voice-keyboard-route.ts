import { createRoute } from '@tanstack/react-router'
import { plainFrameRoute } from './plain-frame-route'

export const voiceKeyboardRoute = createRoute({ getParentRoute: () => plainFrameRoute, path: '/voice-keyboard' })
