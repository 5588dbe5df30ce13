/*
 * Passes messages from pages to registered handlers or event listeners and returns their results.
 * A line picks one of two registries by the channel's first character, then invokes the channel's
 * one handler or emits an event. The outcome of an invocation goes back through the frame under
 * the request's id, while a synchronous request settles the promise it was given. Messages of
 * other types go to the frame's ports.
 */
import type { WebSocket } from 'ws'
import { HostObject } from '../host-object'
import type { WebFrameMain } from '../page/web-frame'
import type { PageToCore, SyncRequest } from './page-messages'
import type { PageLine } from './server'

type Handler = (event: object, ...args: never[]) => unknown

/** Handles requests from pages. One-way messages and synchronous reads arrive as events. */
export class IpcMain extends HostObject {
  readonly handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.handlers.set(channel, handler)
  }

  /**
   * Being async, it turns a missing handler or a synchronous throw into a rejection, which answer
   * reports as a failure.
   */
  async invoke(channel: string, event: object, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel)
    if (handler === undefined) throw new Error(`No handler registered for '${channel}'`)
    return handler(event, ...(args as never[]))
  }
}

export const ipcMain = new IpcMain()

/** Routes one document's messages to `ipcMain`. */
export class IpcLine implements PageLine {
  constructor(
    private readonly sender: { isDestroyed(): boolean },
    private readonly frame: WebFrameMain,
    /** Handles the preload runtime's own requests, on channels that start with "-". */
    private readonly questions: IpcMain,
  ) {}

  connect(line: 'messages' | 'ports', socket: WebSocket): void {
    this.frame.connect(line, socket)
  }

  receive(message: PageToCore): void {
    // Frames of a port are still delivered: they may be the last audio of a page that has just closed.
    if (this.sender.isDestroyed() && (message.type === 'invoke' || message.type === 'send')) return
    switch (message.type) {
      case 'invoke':
        // Not awaited, so a slow handler holds up no later message. Replies may overtake one
        // another; the id tells them apart.
        void this.answer(message.id, message.channel, message.args)
        break
      case 'send':
        this.receiver(message.channel).emit(message.channel, this.createEvent(), ...message.args)
        break
      default:
        this.frame.ports.receive(message)
    }
  }

  answerSync({ channel, args }: SyncRequest): Promise<unknown> {
    if (this.sender.isDestroyed()) return Promise.resolve(null)
    return new Promise((resolve) => {
      const event = this.createEvent()
      // A listener answers by assigning event.returnValue, possibly later. Only the first
      // assignment counts, as a promise settles once.
      Object.defineProperty(event, 'returnValue', { set: resolve })
      // When emit reports no listener, null is the answer; otherwise the promise waits for the
      // assignment.
      if (!this.receiver(channel).emit(channel, event, ...args)) resolve(null)
    })
  }

  private async answer(id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const value = await this.receiver(channel).invoke(channel, this.createEvent(), args)
      // Inside the try, so an error thrown while posting the value also becomes a failure.
      this.frame.post({ type: 'reply', id, value })
    } catch (error) {
      console.error(`Error occurred in handler for '${channel}':`, error)
      this.frame.post({ type: 'failure', id, error: String(error) })
    }
  }

  private receiver(channel: string): IpcMain {
    return channel.startsWith('-') ? this.questions : ipcMain
  }

  private createEvent(): object {
    return { sender: this.sender, senderFrame: this.frame }
  }
}
