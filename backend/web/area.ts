import type { BackendArea } from '../area'
import { addAppConfigCalls } from './app-config'

export const webArea: BackendArea = {
  start({ routes }) {
    addAppConfigCalls(routes)
  },
}
