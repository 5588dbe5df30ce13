/*
 * Replaces the websocket with an in-memory object: frames sent through it are decoded and kept for
 * the test to inspect, and the test's events go straight to the registered listeners. One fixture
 * hands out the same socket on each call, so listeners, frames and state are shared.
 */
import {
  type BackendSocket,
  type CreateSocket,
  decodeEnvelope,
  encodeEnvelope,
  type PBWebSocketMessage,
  type SocketEvents,
} from '#shared/backend-api/socket'

/** A fake websocket that the test controls. */
export function createFakeSocket() {
  const listeners = new Map<string, Set<(event: never) => void>>()
  const frames: PBWebSocketMessage[] = []
  let readyState = 0
  let bufferedAmount = 0

  const socket: BackendSocket = {
    binaryType: '',
    get readyState() {
      return readyState
    },
    get bufferedAmount() {
      return bufferedAmount
    },
    send: (frame) => frames.push(decodeEnvelope(frame)),
    // Changes the state without raising "close"; the fixture's own close() raises it, with code
    // 1006.
    close() {
      readyState = 3
    },
    addEventListener: (type, listener) => listeners.set(type, (listeners.get(type) ?? new Set()).add(listener)),
    removeEventListener: (type, listener) => listeners.get(type)?.delete(listener),
  }

  async function emit<Type extends keyof SocketEvents>(type: Type, event: SocketEvents[Type]): Promise<void> {
    for (const listener of listeners.get(type) ?? []) listener(event as never)
    // Lets the receiver read the frame and answer it.
    for (let turn = 0; turn < 10; turn += 1) await Promise.resolve()
  }
  // Passes the whole underlying buffer, so the bytes must fill it.
  const receiveBytes = (bytes: Uint8Array<ArrayBuffer>) => emit('message', { data: bytes.buffer })

  return {
    createSocket: (() => socket) satisfies CreateSocket,
    all: () => frames,
    // A negative index counts from the end; a missing frame yields undefined despite the cast.
    sent: (index: number) => frames.at(index) as PBWebSocketMessage,
    setBufferedAmount(bytes: number) {
      bufferedAmount = bytes
    },
    receiveBytes,
    receive: (message: PBWebSocketMessage) => receiveBytes(encodeEnvelope(message)),
    open() {
      readyState = 1
      return emit('open', {})
    },
    close() {
      readyState = 3
      return emit('close', { code: 1006 })
    },
    fail: () => emit('error', {}),
  }
}
