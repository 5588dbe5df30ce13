import {
  type BackendSocket,
  type CreateSocket,
  createDefaultSocket,
  decodeEnvelope,
  normalizeSocketData,
  type PBWebSocketMessage,
} from '#shared/backend-api/socket'
import { buildSocketUrl } from '#shared/backend-api/socket-url'
import { SOCKET_CLOSE_UNAUTHORIZED } from '#shared/backend-api/sync-messages'
import { SYNC_LOG, type SyncLogger } from './sync-log'

const RECONNECT = { BASE_MS: 1000, MAX_MS: 30_000, JITTER: 0.25 }

export function buildSyncSocketUrl({ baseUrl, platform }: { baseUrl: string; platform: string }): string {
  const { protocol } = new URL(baseUrl)
  if (!/^https?:$/.test(protocol)) throw new Error(`Unsupported WebSocket sync base URL protocol: ${protocol}`)
  return buildSocketUrl(baseUrl, { platform, schema: '2' })
}

function reconnectDelayMs(attempt: number, random: number): number {
  const delay = Math.min(RECONNECT.MAX_MS, RECONNECT.BASE_MS * 2 ** attempt)
  return Math.round(delay * (1 + RECONNECT.JITTER * (2 * random - 1)))
}

export interface SyncSocketClientOptions {
  readonly url: string
  readonly protocol?: string
  readonly logger: SyncLogger
  readonly createSocket?: CreateSocket
  readonly random?: () => number
  onEnvelope(envelope: PBWebSocketMessage): void | Promise<void>
  /** Called on every open, because whatever changed while the socket was down was not announced. */
  onOpenRefresh(): void | Promise<void>
  /** Called when an open or opening socket closes or is stopped. */
  onClosed(): void
  onAuthFailure(code: number): void
}

interface SyncSocketClient {
  start(): void
  stop(): void
  /** Makes an attempt that is still to come at once. */
  hurry(): void
}

/** Keeps a socket to the backend open until it is stopped or its token is refused. */
export function createSyncSocketClient(options: SyncSocketClientOptions): SyncSocketClient {
  const { url, protocol, logger, createSocket = createDefaultSocket, random = Math.random } = options
  let isRunning = false
  // Events of any other socket are late, and are dropped.
  let current: BackendSocket | null = null
  let attempt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  async function guard(run: () => void | Promise<void>, warning: string): Promise<void> {
    try {
      await run()
    } catch (error) {
      logger.warn(warning, error)
    }
  }

  function connect(): void {
    try {
      current = createSocket(url, protocol)
    } catch (error) {
      logger.warn(SYNC_LOG.createFailed, error)
      scheduleReconnect()
      return
    }
    const socket = current
    socket.binaryType = 'arraybuffer'
    socket.addEventListener('open', () => socket === current && onOpen())
    socket.addEventListener('message', ({ data }) => void receive(socket, data))
    socket.addEventListener('close', ({ code }) => socket === current && onClose(code))
    socket.addEventListener('error', () => socket === current && logger.debug(SYNC_LOG.socketError))
  }

  function onOpen(): void {
    attempt = 0
    void guard(options.onOpenRefresh, SYNC_LOG.refreshFailed)
  }

  async function receive(socket: BackendSocket, data: unknown): Promise<void> {
    try {
      const bytes = await normalizeSocketData(data)
      if (socket !== current || bytes === null) return
      const envelope = decodeEnvelope(bytes)
      await guard(() => options.onEnvelope(envelope), SYNC_LOG.handlerFailed)
    } catch (error) {
      if (socket === current) logger.warn(SYNC_LOG.decodeFailed, error)
    }
  }

  function onClose(code: number): void {
    current = null
    options.onClosed()
    if (code === SOCKET_CLOSE_UNAUTHORIZED) {
      isRunning = false
      logger.warn(SYNC_LOG.authFailure, { code })
      options.onAuthFailure(code)
    } else {
      scheduleReconnect()
    }
  }

  function scheduleReconnect(): void {
    const delay = reconnectDelayMs(attempt, random())
    attempt += 1
    logger.debug(SYNC_LOG.reconnectScheduled, { attempt, delay })
    timer = setTimeout(connect, delay)
  }

  return {
    start() {
      if (isRunning) return
      isRunning = true
      attempt = 0
      connect()
    },
    hurry() {
      if (!isRunning || current !== null) return
      clearTimeout(timer)
      attempt = 0
      connect()
    },
    stop() {
      const socket = current
      isRunning = false
      current = null
      clearTimeout(timer)
      socket?.close()
      if (socket !== null) options.onClosed()
    },
  }
}
