/*
 * Connects a page to the core. Invocations and plain sends go out through one socket; what comes
 * back is either a message for a channel's listeners or the outcome of an earlier `invoke`,
 * matched by its id. Synchronous requests bypass the socket and block on an HTTP request instead.
 * All of these use one address, whose document id is created anew for each renderer.
 */
import { decode, encode } from '../ipc/codec'
import type { CoreToPage, PageConfig, PageToCore, SyncRequest } from '../ipc/page-messages'
import { openSocket } from '../ipc/page-socket'
import { createPortCarrier } from './port-carrier'

interface RendererEvent {
  sender: IpcRenderer
  ports: MessagePort[]
}
type Listener = (event: RendererEvent, ...args: never[]) => void

export interface IpcRenderer {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>
  send(channel: string, ...args: unknown[]): void
  sendSync(channel: string, ...args: unknown[]): unknown
  on(channel: string, listener: Listener): IpcRenderer
  once(channel: string, listener: Listener): IpcRenderer
  off(channel: string, listener: Listener): IpcRenderer
}

export function createIpcRenderer({ secret, server, portWorkerSource }: PageConfig): IpcRenderer {
  const address = { secret, server, documentId: crypto.randomUUID() }
  const takePort = createPortCarrier(portWorkerSource, address)
  // Invocations still waiting for an outcome. An entry is deleted once it is settled, so a second
  // reply with the same id does nothing.
  const replies = new Map<number, { resolve(value: unknown): void; fail(error: string): void }>()
  const listeners = new Map<string, Listener[]>()
  let lastRequest = 0

  const send = openSocket<CoreToPage, PageToCore>('messages', address, (message) => {
    switch (message.type) {
      case 'message':
        // Ports are turned into real `MessagePort` objects before the listeners run, and all
        // listeners of the channel share the same array.
        emit(message.channel, message.args, message.ports.map(takePort))
        break
      case 'reply':
        replies.get(message.id)?.resolve(message.value)
        replies.delete(message.id)
        break
      case 'failure':
        replies.get(message.id)?.fail(message.error)
        replies.delete(message.id)
        break
    }
  })

  function emit(channel: string, args: unknown[], ports: MessagePort[]): void {
    for (const listener of listeners.get(channel) ?? []) listener({ sender: ipcRenderer, ports }, ...(args as never[]))
  }

  function addListener(channel: string, listener: Listener): IpcRenderer {
    // Builds a new array instead of pushing, so a listener added while `emit` is looping first
    // runs with the next message.
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
    return ipcRenderer
  }

  function removeListener(channel: string, listener: Listener): IpcRenderer {
    // The array is replaced, not edited: when a `once` listener removes itself during `emit`, the
    // loop continues over the old array and skips nobody.
    listeners.set(
      channel,
      (listeners.get(channel) ?? []).filter((known) => known !== listener),
    )
    return ipcRenderer
  }

  const ipcRenderer: IpcRenderer = {
    invoke(channel, ...args) {
      lastRequest += 1
      const id = lastRequest
      return new Promise((resolve, reject) => {
        const fail = (error: string) => reject(new Error(`Error invoking remote method '${channel}': ${error}`))
        send({ type: 'invoke', id, channel, args })
        replies.set(id, { resolve, fail })
      })
    },
    send(channel, ...args) {
      send({ type: 'send', channel, args })
    },
    sendSync(channel, ...args) {
      return requestSync(address, { channel, args })
    },
    on: addListener,
    once(channel, listener) {
      const listenOnce: Listener = (event, ...args) => {
        // Removed before the call, so it runs once even if the listener throws.
        removeListener(channel, listenOnce)
        listener(event, ...args)
      }
      return addListener(channel, listenOnce)
    },
    off: removeListener,
  }
  return ipcRenderer
}

export class RefusedRequestError extends Error {}

/** Blocks the page until the core replies. */
function requestSync(address: { server: string; secret: string; documentId: string }, message: SyncRequest): unknown {
  const request = new XMLHttpRequest()
  // The final `false` makes the request synchronous: `send` returns only when the response is
  // complete.
  request.open('POST', `http://${address.server}/sync?document=${address.documentId}`, false)
  // A custom header would trigger a CORS preflight.
  request.setRequestHeader('accept', address.secret)
  // A synchronous request may only read text; this character set keeps each byte as one character.
  request.overrideMimeType('text/plain; charset=x-user-defined')
  request.send(encode(message))
  if (request.status !== 200)
    throw new RefusedRequestError(`The core refused a synchronous request (${request.status})`)
  // Bytes from 0x80 up arrive as characters from U+F780 up, so the mask recovers them: 0xF7E9 &
  // 0xff is 0xE9.
  return decode(Uint8Array.from(request.responseText, (character) => character.charCodeAt(0) & 0xff))
}
