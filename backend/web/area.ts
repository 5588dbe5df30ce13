import type { BackendArea } from '../area'
import { addAppConfigCalls } from './app-config'
import { serveIdentityPopup } from './identity-popup'

export const webArea: BackendArea = {
  start({ routes }) {
    addAppConfigCalls(routes)
    return { outside: { identity: serveIdentityPopup } }
  },
}
