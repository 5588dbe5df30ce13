import { HostObject } from '../host-object'

export interface PortMessage {
  data: unknown
  ports: MessagePortMain[]
}

/** Where a port's messages go once its other end lives in another process. */
interface RemoteEnd {
  post(message: PortMessage): void
  close(): void
}

export class MessagePortMain extends HostObject {
  private other: MessagePortMain | undefined
  private remote: RemoteEnd | undefined
  private started = false
  private waiting: PortMessage[] = []

  /** Returns two connected ports. */
  static pair(): [MessagePortMain, MessagePortMain] {
    const [first, second] = [new MessagePortMain(), new MessagePortMain()]
    first.other = second
    second.other = first
    return [first, second]
  }

  postMessage(message: unknown, transfer: MessagePortMain[] = []): void {
    // A message that leaves the process is copied by its encoding.
    const data = this.other?.remote === undefined ? structuredClone(message) : message
    this.forward({ data, ports: transfer })
  }

  /** Posts a message that nobody else holds, so it needs no copy. */
  forward(message: PortMessage): void {
    this.other?.receive(message)
  }

  start(): void {
    this.started = true
    this.deliverWaiting()
  }

  close(): void {
    const { other } = this
    this.other = undefined
    if (other === undefined) return
    other.other = undefined
    if (other.remote !== undefined) other.remote.close()
    else other.emit('close')
  }

  /** From now on, this end only forwards to another process. */
  handOver(remote: RemoteEnd): void {
    this.remote = remote
    this.deliverWaiting()
    if (this.other === undefined) remote.close()
  }

  private receive(message: PortMessage): void {
    if (this.remote !== undefined) this.remote.post(message)
    else if (this.started) this.emit('message', message)
    else this.waiting.push(message)
  }

  private deliverWaiting(): void {
    for (const message of this.waiting.splice(0)) this.receive(message)
  }
}

export class MessageChannelMain {
  readonly port1: MessagePortMain
  readonly port2: MessagePortMain

  constructor() {
    ;[this.port1, this.port2] = MessagePortMain.pair()
  }
}

/** A port's message or close notification, sent between two processes. */
export type PortFrame =
  { type: 'port-message'; port: string; data: unknown; ports: string[] } | { type: 'port-closed'; port: string }

/** Carries ports over one connection: both sides keep their end under the same id. */
export class PortRelay {
  private readonly ends = new Map<string, MessagePortMain>()
  private lastNumber = 0

  /** @param side prefix that keeps our ids distinct from the other side's */
  constructor(
    private readonly side: string,
    private readonly send: (frame: PortFrame) => void,
  ) {}

  /** Transfers a port to the other side and returns its id. */
  give(port: MessagePortMain): string {
    this.lastNumber += 1
    const id = `${this.side}${this.lastNumber}`
    this.connect(id, port)
    return id
  }

  /** Returns the port that the other side transferred under this id. */
  take(id: string): MessagePortMain {
    const [port, end] = MessagePortMain.pair()
    this.connect(id, end)
    return port
  }

  receive(frame: PortFrame): void {
    const end = this.ends.get(frame.port)
    if (frame.type === 'port-message') {
      end?.forward({ data: frame.data, ports: frame.ports.map((id) => this.take(id)) })
      return
    }
    this.ends.delete(frame.port)
    end?.close()
  }

  /** Closes every port of a lost connection. */
  closeAll(): void {
    const ends = [...this.ends.values()]
    this.ends.clear()
    for (const end of ends) end.close()
  }

  private connect(id: string, end: MessagePortMain): void {
    this.ends.set(id, end)
    end.handOver({
      post: ({ data, ports }) =>
        this.send({ type: 'port-message', port: id, data, ports: ports.map((port) => this.give(port)) }),
      close: () => {
        if (this.ends.delete(id)) this.send({ type: 'port-closed', port: id })
      },
    })
  }
}
