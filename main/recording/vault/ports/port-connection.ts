import type { MessagePortMain } from 'electron'
import type { z } from 'zod'
import { portRequestIdSchema } from '#shared/recording-domain/port-messages'
import type { VaultWarn } from '../disk/fs-errors'

/** The core's end of a vault port. */
export interface PortConnection {
  /** Does nothing once the port is closed. */
  reply(message: object): void
  close(): void
}

export interface PortHandlers<Request> {
  readonly schema: z.ZodType<Request>
  onRequest(request: Request, connection: PortConnection): void
  /** The page or its worker closed the other end, or went away. */
  onRemoteClose(): void
}

export function connectPort<Request>(
  port: MessagePortMain,
  handlers: PortHandlers<Request> & { readonly warn: VaultWarn; onFirstMessage(): void },
): PortConnection {
  let isOpen = true
  let hasReceived = false

  const connection: PortConnection = {
    reply(message) {
      try {
        if (isOpen) port.postMessage(message)
      } catch (cause) {
        handlers.warn('Failed to post vault port response', cause)
      }
    },
    close() {
      if (!isOpen) return
      isOpen = false
      port.close()
    },
  }

  port.on('message', ({ data }) => {
    if (!isOpen) return
    if (!hasReceived) handlers.onFirstMessage()
    hasReceived = true
    const request = handlers.schema.safeParse(data)
    if (request.success) return handlers.onRequest(request.data, connection)
    const id = portRequestIdSchema.safeParse(data).data?.id
    if (id !== undefined) connection.reply({ type: 'error', id, code: 'invalid-key' })
  })
  port.on('close', () => {
    if (!isOpen) return
    isOpen = false
    handlers.onRemoteClose()
  })
  port.start()
  return connection
}
