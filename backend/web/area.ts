import type { BackendArea } from '../area'
import { addAppConfigCalls } from './app-config'
import { serveIdentityPopup } from './identity-popup'

export const webArea: BackendArea = {
  start({ routes, isClosed }) {
    addAppConfigCalls(routes, isClosed)
    return { outside: { identity: serveIdentityPopup } }
  },
}
