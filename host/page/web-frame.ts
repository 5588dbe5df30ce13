import type { WebSocket } from 'ws'
import type { DevToolsSession } from '../browser/devtools'
import { HostObject } from '../host-object'
import { encode } from '../ipc/codec'
import { type MessagePortMain, type PortFrame, PortRelay } from '../ipc/message-port'
import type { CoreToPage } from '../ipc/page-messages'

/** A page's main frame for the lifetime of one document, and the core's connection to that document. */
export class WebFrameMain extends HostObject {
  readonly parent = null
  readonly top = this
  readonly frames: WebFrameMain[] = []
  readonly ports = new PortRelay('core', (frame) => this.portFrames.send(frame))
  private readonly messages = new SocketQueue()
  private readonly portFrames = new SocketQueue()
  private documentId: string | undefined

  constructor(
    public url: string,
    /** The origin as the browser sends it with requests. */
    readonly browserOrigin: string,
    private readonly session?: DevToolsSession,
  ) {
    super()
  }

  get origin(): string {
    return readOrigin(this.url)
  }

  /** Lists a frame of another process, of which nothing is known, until the result is called. */
  addForeignFrame(): () => void {
    const frame = new WebFrameMain('about:blank', 'null')
    this.frames.push(frame)
    return () => void this.frames.splice(this.frames.indexOf(frame), 1)
  }

  isDestroyed(): boolean {
    return this.messages.isClosed
  }

  send(channel: string, ...args: unknown[]): void {
    this.post({ type: 'message', channel, args, ports: [] })
  }

  postMessage(channel: string, message: unknown, transfer: MessagePortMain[] = []): void {
    this.post({ type: 'message', channel, args: [message], ports: transfer.map((port) => this.ports.give(port)) })
  }

  executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    if (this.session === undefined) throw new Error('The frame shows no page yet')
    return this.session.evaluate(code, { userGesture })
  }

  post(message: CoreToPage): void {
    this.messages.send(message)
  }

  /** The first document to connect belongs to this frame; a later one belongs to the next frame. */
  claim(documentId: string, browserOrigin: string): boolean {
    if (browserOrigin !== this.browserOrigin) return false
    this.documentId ??= documentId
    return this.documentId === documentId
  }

  connect(line: 'messages' | 'ports', socket: WebSocket): void {
    if (line === 'ports') {
      this.portFrames.open(socket)
      return
    }
    this.messages.open(socket)
    socket.on('close', () => this.ports.closeAll())
  }
}

/** Like `URL.origin`, but the application's own schemes have one too. */
export function readOrigin(address: string): string {
  if (!URL.canParse(address)) return 'null'
  const { protocol, host } = new URL(address)
  return host === '' ? 'null' : `${protocol}//${host}`
}

/** Queues messages until the page has connected. */
class SocketQueue {
  private socket: WebSocket | undefined
  private waiting: Uint8Array[] = []

  get isClosed(): boolean {
    return this.socket !== undefined && this.socket.readyState !== this.socket.OPEN
  }

  open(socket: WebSocket): void {
    this.socket = socket
    for (const message of this.waiting.splice(0)) socket.send(message)
  }

  send(message: CoreToPage | PortFrame): void {
    const encoded = encode(message)
    if (this.socket === undefined) this.waiting.push(encoded)
    else if (!this.isClosed) this.socket.send(encoded)
  }
}
