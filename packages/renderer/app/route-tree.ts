import { permissionAccessRoute } from '../permission/permission-access-route'
import { signInRoute } from '../settings/auth/sign-in-route'
import { weChatReturnRoute } from '../settings/auth/wechat/return-route'
import { voiceInputHudRoute, voiceInputPopupRoute } from '../voice-input/overlay/overlay-routes'
import { kitRoute } from './kit-route'
import { landingRoute } from './landing-route'
import { plainFrameRoute } from './plain-frame-route'
import { authenticatedRoute } from './require-session'
import { rootRoute } from './root-route'
import { voiceKeyboardRoute } from './voice-keyboard-route'

/** Every page of the application: one line a route. */
export const routeTree = rootRoute.addChildren([
  landingRoute,
  signInRoute,
  weChatReturnRoute,
  permissionAccessRoute,
  voiceInputHudRoute,
  voiceInputPopupRoute,
  kitRoute,
  authenticatedRoute.addChildren([plainFrameRoute.addChildren([voiceKeyboardRoute])]),
])
