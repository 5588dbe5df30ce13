import { decode, encode } from './codec'

/** The browser passes a blob on in the background. Longer bytes would block the page for many milliseconds. */
const MAX_SENT_AT_ONCE = 100_000

export interface SocketAddress {
  server: string
  secret: string
  /** Identifies the window's current document to the core. */
  documentId: string
}

/** Opens a socket to the core. Messages sent before it is open are queued. */
export function openSocket<In, Out>(
  path: 'messages' | 'ports',
  { server, secret, documentId }: SocketAddress,
  receive: (message: In) => void,
): (message: Out) => void {
  const socket = new WebSocket(`ws://${server}/${path}?document=${documentId}`, secret)
  const waiting: Uint8Array<ArrayBuffer>[] = []
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => {
    for (const message of waiting.splice(0)) socket.send(message)
  }
  socket.onmessage = (event) => receive(decode(new Uint8Array(event.data)) as In)

  return (message) => {
    const encoded = encode(message)
    if (socket.readyState === WebSocket.CONNECTING) waiting.push(encoded)
    else socket.send(encoded.length > MAX_SENT_AT_ONCE ? new Blob([encoded]) : encoded)
  }
}
