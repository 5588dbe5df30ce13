import { defineProtobufMessage, optional, type RecordOf, required } from './protobuf'

/** Every frame of the backend's websocket, in both directions. `messageId` says what `data` holds. */
const webSocketMessage = defineProtobufMessage('PBWebSocketMessage', {
  messageId: required(1, 'int32'),
  clientId: optional(2, 'string'),
  requestId: optional(3, 'string'),
  timestamp: optional(4, 'int64'),
  version: optional(5, 'int32'),
  data: optional(6, 'bytes'),
  /** A business code; absent or 0 is success. */
  error: optional(7, 'int32'),
  errorMessage: optional(8, 'string'),
  businessCode: optional(9, 'string'),
  errorDataJson: optional(10, 'string'),
})

export type PBWebSocketMessage = RecordOf<typeof webSocketMessage>

export function encodeEnvelope(message: PBWebSocketMessage): Uint8Array<ArrayBuffer> {
  const { timestamp = Date.now(), version = 1 } = message
  return webSocketMessage.encode({ ...message, timestamp, version })
}

export const decodeEnvelope = webSocketMessage.decode

/** What the application uses of a websocket client: the platform's own and that of `ws` both fit. */
export interface BackendSocket {
  binaryType: string
  readonly readyState: number
  readonly bufferedAmount: number
  send(data: Uint8Array<ArrayBuffer>): void
  close(code?: number, reason?: string): void
  addEventListener<Type extends keyof SocketEvents>(type: Type, listener: (event: SocketEvents[Type]) => void): void
  removeEventListener<Type extends keyof SocketEvents>(type: Type, listener: (event: SocketEvents[Type]) => void): void
}

export interface SocketEvents {
  open: unknown
  message: { readonly data: unknown }
  close: { readonly code: number }
  error: unknown
}

export type CreateSocket = (url: string, protocol?: string) => BackendSocket

export const createDefaultSocket: CreateSocket = (url, protocol) => {
  const { WebSocket } = globalThis as { WebSocket?: new (url: string, protocol?: string) => BackendSocket }
  if (WebSocket === undefined) throw new Error('WebSocket is not available in the current runtime.')
  return protocol === undefined ? new WebSocket(url) : new WebSocket(url, protocol)
}

/** The bytes of a received frame; null for text frames and anything else that is no message of the backend. */
export async function normalizeSocketData(data: unknown): Promise<Uint8Array | null> {
  if (data instanceof ArrayBuffer) return new Uint8Array(data)
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
  if (isBlob(data)) return new Uint8Array(await data.arrayBuffer())
  return null
}

function isBlob(data: unknown): data is { arrayBuffer(): Promise<ArrayBuffer> } {
  return typeof data === 'object' && data !== null && 'arrayBuffer' in data && typeof data.arrayBuffer === 'function'
}
