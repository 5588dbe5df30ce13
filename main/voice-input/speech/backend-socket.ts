import { WebSocket } from 'ws'
import { systemAgent } from '#main/lib/system-network'
import type { CreateSocket } from '#shared/backend-api/socket'

/** Audio gains nothing from compression, and each frame is to leave at once. */
export const createBackendSocket: CreateSocket = (url, protocol) =>
  new WebSocket(url, protocol, { perMessageDeflate: false, agent: systemAgent })
