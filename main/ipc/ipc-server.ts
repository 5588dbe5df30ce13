import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent, WebContents } from 'electron'
import type { MainLogger } from '#main/diagnostics/logger'
import {
  type MessageArgs,
  type MessageChannel,
  messageContracts,
  type ReplyData,
  type RequestArgs,
  type RequestChannel,
  requestContracts,
  type SyncChannel,
  type SyncReads,
} from '#shared/ipc/contracts'
import type { IpcError, IpcReply } from '#shared/ipc/reply'
import { collectErrorCodes, IpcCancelledError, sanitizeError } from './ipc-error'
import type { SenderPolicy } from './trusted-sender'

type Awaitable<Value> = Value | Promise<Value>
type EventHandler<Channel extends RequestChannel> = (
  event: IpcMainInvokeEvent,
  ...args: RequestArgs<Channel>
) => Awaitable<ReplyData<Channel>>
type SenderHandler<Channel extends RequestChannel> = (
  page: WebContents,
  ...args: RequestArgs<Channel>
) => Awaitable<ReplyData<Channel>>
type Handler<Channel extends RequestChannel> = (...args: RequestArgs<Channel>) => Awaitable<ReplyData<Channel>>

/** Registers what the core answers to its own pages. Sender and arguments are checked here, once for everybody. */
export interface IpcServer {
  createIpcHandler<Channel extends RequestChannel>(channel: Channel, handler: Handler<Channel>): void
  createSenderIpcHandler<Channel extends RequestChannel>(channel: Channel, handler: SenderHandler<Channel>): void
  createEventIpcHandler<Channel extends RequestChannel>(channel: Channel, handler: EventHandler<Channel>): void
  /** Answers a page that is blocked until it has the value: read it from memory. */
  createSyncIpcHandler<Channel extends SyncChannel>(
    channel: Channel,
    read: (page: WebContents) => SyncReads[Channel],
  ): void
  createIpcListener<Channel extends MessageChannel>(
    channel: Channel,
    listener: (page: WebContents, ...args: MessageArgs<Channel>) => void,
  ): void
}

export interface IpcFault {
  readonly channel: string
  readonly error: IpcError
}

export interface IpcServerOptions {
  readonly ipcMain: Pick<IpcMain, 'handle' | 'on'>
  readonly senders: SenderPolicy
  readonly log: MainLogger
  reportFault?(cause: unknown, fault: IpcFault): void
  /** What a page may know of a failure; by default the classes that all groups share. */
  describeFailure?(cause: unknown): IpcError
}

export function createIpcServer(options: IpcServerOptions): IpcServer {
  const { ipcMain, senders, log, reportFault, describeFailure = sanitizeError } = options

  function readArgs<Channel extends RequestChannel>(channel: Channel, values: unknown[]): RequestArgs<Channel> {
    const result = requestContracts[channel].args.safeParse(values)
    if (result.success) return result.data as RequestArgs<Channel>
    throw new Error(result.error.issues[0]?.message ?? 'Invalid arguments')
  }

  function fail(channel: string, cause: unknown): IpcReply<never> {
    const error = describeFailure(cause)
    if (!(cause instanceof IpcCancelledError)) {
      log.error('ipc', `[IPC:${channel}] handler failed`, {
        channel,
        code: error.code,
        errorName: cause instanceof Error ? cause.name : typeof cause,
        errnoChain: collectErrorCodes(cause).join(' -> ') || 'none',
      })
      reportFault?.(cause, { channel, error })
    }
    return { success: false, error }
  }

  function createEventIpcHandler<Channel extends RequestChannel>(
    channel: Channel,
    handler: EventHandler<Channel>,
  ): void {
    ipcMain.handle(channel, async (event, ...values): Promise<IpcReply<ReplyData<Channel>>> => {
      try {
        senders.assert(event)
        return { success: true, data: await handler(event, ...readArgs(channel, values)) }
      } catch (cause) {
        return fail(channel, cause)
      }
    })
  }

  function listen(channel: string, run: (event: IpcMainEvent, values: unknown[]) => void): void {
    ipcMain.on(channel, (event, ...values) => {
      if (senders.isTrusted(event)) run(event, values)
      else log.warn('ipc', 'Refused a message of a foreign page', { channel })
    })
  }

  return {
    createEventIpcHandler,
    createSenderIpcHandler: (channel, handler) =>
      createEventIpcHandler(channel, (event, ...args) => handler(event.sender, ...args)),
    createIpcHandler: (channel, handler) => createEventIpcHandler(channel, (_, ...args) => handler(...args)),
    createSyncIpcHandler: (channel, read) => {
      ipcMain.on(channel, (event) => {
        event.returnValue = senders.isTrusted(event) ? read(event.sender) : null
      })
    },
    createIpcListener: (channel, listener) =>
      listen(channel, (event, values) => {
        const args = messageContracts[channel].safeParse(values)
        if (args.success) listener(event.sender, ...(args.data as MessageArgs<typeof channel>))
      }),
  }
}
