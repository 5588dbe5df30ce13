// Relays port messages between the core and the port's holder in the page. It runs in a worker with its own socket, so
// that a busy page does not delay them.
import type { PortFrame } from '../ipc/message-port'
import { openSocket, type SocketAddress } from '../ipc/page-socket'

export type PortWorkerMessage = { type: 'start'; address: SocketAddress } | { type: 'adopt'; port: string }

const ports = new Map<string, MessagePort>()
// Frames can overtake the message that brings their port to the page.
const early = new Map<string, PortFrame[]>()
const adopted = new Set<string>()
let send: (frame: PortFrame) => void
let lastNumber = 0

function adopt(id: string, port: MessagePort): void {
  adopted.add(id)
  ports.set(id, port)
  port.onmessage = ({ data, ports: transferred }) =>
    send({ type: 'port-message', port: id, data, ports: transferred.map(give) })
  port.addEventListener('close', () => {
    if (ports.delete(id)) send({ type: 'port-closed', port: id })
  })
  for (const frame of early.get(id) ?? []) receive(frame)
  early.delete(id)
}

function give(port: MessagePort): string {
  lastNumber += 1
  const id = `worker${lastNumber}`
  adopt(id, port)
  return id
}

function take(id: string): MessagePort {
  const { port1, port2 } = new MessageChannel()
  adopt(id, port1)
  return port2
}

function receive(frame: PortFrame): void {
  if (!adopted.has(frame.port)) {
    early.set(frame.port, [...(early.get(frame.port) ?? []), frame])
    return
  }
  const port = ports.get(frame.port)
  if (frame.type === 'port-message') {
    const buffer = frame.data instanceof ArrayBuffer ? [frame.data] : []
    port?.postMessage(frame.data, [...buffer, ...frame.ports.map(take)])
    return
  }
  ports.delete(frame.port)
  port?.close()
}

self.onmessage = ({ data, ports: [port] }: MessageEvent<PortWorkerMessage>) => {
  if (data.type === 'start') send = openSocket<PortFrame, PortFrame>('ports', data.address, receive)
  else if (port !== undefined) adopt(data.port, port)
}
