import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events
export type Command = keyof Commands
export type CommandParams<M extends Command> = Commands[M]['paramsType'][0]

interface PendingCommand {
  method: string
  resolve(result: unknown): void
  reject(error: Error): void
}

type Message =
  | { id: number; result?: unknown; error?: { message: string } }
  | { method: string; params: { sessionId: string }; sessionId?: string }

/** One page (or worker) of the browser; without an id it is the browser itself. */
export class DevToolsSession {
  private readonly events = new EventEmitter()

  constructor(
    private readonly connection: DevToolsConnection,
    private readonly sessionId?: string,
  ) {
    this.events.setMaxListeners(0)
  }

  send<M extends Command>(method: M, params?: CommandParams<M>): Promise<Commands[M]['returnType']> {
    return this.connection.command(method, params, this.sessionId)
  }

  on<E extends keyof Events>(event: E, listener: (params: Events[E][0]) => void): void {
    this.events.on(event, listener)
  }

  /** The session of a target that was attached through this one. */
  child(sessionId: string): DevToolsSession {
    return this.connection.session(sessionId)
  }

  /** The page (or worker) is gone. */
  onEnd(listener: () => void): void {
    this.events.once('end', listener)
  }

  /** Evaluates an expression and returns its value, or throws its exception. */
  async evaluate(expression: string, options: { userGesture?: boolean } = {}): Promise<unknown> {
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      ...options,
    })
    if (exceptionDetails !== undefined) {
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    }
    return result.value
  }

  receive(method: string, params: unknown): void {
    this.events.emit(method, params)
  }
}

/** The DevTools protocol over the browser's pipe: JSON messages, each ended by a zero byte. */
export class DevToolsConnection {
  readonly browser = new DevToolsSession(this)
  private readonly sessions = new Map<string, DevToolsSession>()
  private readonly pending = new Map<number, PendingCommand>()
  private lastId = 0
  private unfinished: Buffer[] = []

  constructor(
    private readonly input: Writable,
    output: Readable,
  ) {
    output.on('data', (chunk: Buffer) => this.readChunk(chunk))
    output.on('close', () => this.rejectAll())
    // Writing to a browser that is gone fails; the commands themselves are rejected on close.
    input.on('error', () => {})
    output.on('error', () => {})
  }

  session(sessionId: string): DevToolsSession {
    let session = this.sessions.get(sessionId)
    if (session === undefined) {
      session = new DevToolsSession(this, sessionId)
      this.sessions.set(sessionId, session)
    }
    return session
  }

  command(method: string, params: unknown, sessionId?: string): Promise<never> {
    return new Promise((resolve, reject) => {
      if (!this.input.writable) return reject(new Error(`${method}: the browser is gone`))
      this.lastId += 1
      this.pending.set(this.lastId, { method, resolve: resolve as (result: unknown) => void, reject })
      this.input.write(`${JSON.stringify({ id: this.lastId, method, params, sessionId })}\0`)
    })
  }

  private readChunk(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const message = Buffer.concat([...this.unfinished, chunk.subarray(start, end)])
      this.unfinished = []
      start = end + 1
      this.receive(JSON.parse(message.toString()))
    }
    if (start < chunk.length) this.unfinished.push(chunk.subarray(start))
  }

  private receive(message: Message): void {
    if (!('id' in message)) {
      const session = message.sessionId === undefined ? this.browser : this.session(message.sessionId)
      session.receive(message.method, message.params)
      if (message.method === 'Target.detachedFromTarget') this.endSession(message.params.sessionId)
      return
    }
    const command = this.pending.get(message.id)
    this.pending.delete(message.id)
    if (message.error !== undefined) command?.reject(new Error(`${command.method}: ${message.error.message}`))
    else command?.resolve(message.result)
  }

  private endSession(sessionId: string): void {
    this.sessions.get(sessionId)?.receive('end', undefined)
    this.sessions.delete(sessionId)
  }

  private rejectAll(): void {
    for (const command of this.pending.values()) command.reject(new Error(`${command.method}: the browser is gone`))
    this.pending.clear()
  }
}
