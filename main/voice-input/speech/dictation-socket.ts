import {
  type CreateSocket,
  decodeEnvelope,
  normalizeSocketData,
  type PBWebSocketMessage,
  type SocketEvents,
} from '#shared/backend-api/socket'
import { DictationTransportError } from './dictation-errors'

/** While the socket itself still holds more than this, further audio waits. */
const MAX_BUFFERED_AMOUNT = 256 * 1024
const SOCKET_OPEN = 1

export interface DictationSocketOptions {
  readonly url: string
  readonly protocol?: string
  readonly createSocket: CreateSocket
  onOpen(): void
  onMessage(message: PBWebSocketMessage): void
  onClose(): void
  onError(): void
  /** A frame could not be read, or a callback threw. */
  onFailure(error: unknown): void
}

export interface DictationSocket {
  isOpen(): boolean
  isCongested(): boolean
  send(frame: Uint8Array<ArrayBuffer>): void
  /** An error that records whether the socket ever opened. */
  transportError(message: string): DictationTransportError
  /** Afterwards no callback runs any more. */
  close(): void
}

export function openDictationSocket(options: DictationSocketOptions): DictationSocket {
  const socket = options.createSocket(options.url, options.protocol)
  let hasOpened = false
  let isClosed = false
  let received = Promise.resolve()

  /** Reading a frame is asynchronous, so later events, including the close, are queued behind it. */
  function inOrder(step: () => void | Promise<void>): void {
    received = received.then(() => (isClosed ? undefined : step())).catch(options.onFailure)
  }

  async function receive(data: unknown): Promise<void> {
    const bytes = await normalizeSocketData(data)
    if (bytes !== null && !isClosed) options.onMessage(decodeEnvelope(bytes))
  }

  const onOpen = () => {
    hasOpened = true
    options.onOpen()
  }
  const onMessage = ({ data }: SocketEvents['message']) => inOrder(() => receive(data))
  const onClose = () => inOrder(options.onClose)
  const onError = () => inOrder(options.onError)

  socket.binaryType = 'arraybuffer'
  socket.addEventListener('open', onOpen)
  socket.addEventListener('message', onMessage)
  socket.addEventListener('close', onClose)
  socket.addEventListener('error', onError)

  return {
    isOpen: () => !isClosed && socket.readyState === SOCKET_OPEN,
    isCongested: () => socket.bufferedAmount > MAX_BUFFERED_AMOUNT,
    send: (frame) => socket.send(frame),
    transportError: (message) => new DictationTransportError(message, hasOpened ? 'session' : 'connect'),
    close() {
      if (isClosed) return
      isClosed = true
      // The listeners stay: closing a socket that is still connecting raises "error", and without a listener
      // that would end the process.
      socket.close()
    },
  }
}
