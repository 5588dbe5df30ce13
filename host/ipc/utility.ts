// Entry point of a child created by `utilityProcess.fork`: sets up `process.parentPort`, then runs the requested
// script.
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { HostObject } from '../host-object'
import { type MessagePortMain, PortRelay } from './message-port'
import type { ParentMessage } from './utility-process'

class ParentPort extends HostObject {
  private readonly ports = new PortRelay('child', send)

  constructor() {
    super()
    // Messages wait in the channel until the script listens.
    this.once('newListener', () => process.on('message', (message: ParentMessage) => this.receive(message)))
  }

  postMessage(data: unknown, transfer: MessagePortMain[] = []): void {
    send({ type: 'message', data, ports: transfer.map((port) => this.ports.give(port)) })
  }

  private receive(message: ParentMessage): void {
    if (message.type !== 'message') this.ports.receive(message)
    else this.emit('message', { data: message.data, ports: message.ports.map((id) => this.ports.take(id)) })
  }
}

function send(message: ParentMessage): void {
  if (process.connected) process.send?.(message)
}

const parentPort = new ParentPort()
Object.defineProperty(process, 'parentPort', { value: parentPort })
// A script that listens for the end of the core exits by itself.
process.on('disconnect', () => parentPort.emit('close') || process.exit())
process.argv.splice(1, 1)
void import(pathToFileURL(path.resolve(String(process.argv[1]))).href)
