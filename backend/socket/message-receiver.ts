import type { PBWebSocketMessage } from '#shared/backend-api/socket'
import type { CallLog } from '../control/call-log'
import type { Rules } from '../control/rules'
import { ApiRefusal } from '../http/refusals'
import { describeMessage } from './describe-message'
import { type Connection, type Conversation, refuseMessage } from './socket-hub'

type Handlers = Record<number, (message: PBWebSocketMessage) => void>

/** Logs each message of a client, applies the test rules, and passes it to the handler of its id. */
export function createMessageReceiver(
  connection: Connection,
  { rules, log }: { rules: Rules; log: CallLog },
  handlers: Handlers,
): Conversation {
  let isClosed = false

  function handle(message: PBWebSocketMessage): void {
    // A test can hold a message back until the socket is gone.
    if (isClosed) return
    try {
      const handler = handlers[message.messageId]
      if (handler === undefined) throw new ApiRefusal(400, `Unknown message ${message.messageId}`)
      handler(message)
    } catch (error) {
      // Any failure is reported as a client error.
      const code = error instanceof ApiRefusal ? error.code : 400
      refuseMessage(connection, message, code, error instanceof Error ? error.message : String(error))
    }
  }

  return {
    receive(message) {
      const path = `#${message.messageId}`
      const account = connection.account()
      log.begin({ account, method: 'SOCKET', path, body: describeMessage(message) })
      const effect = rules.take({ account, method: 'SOCKET', path })
      if (effect?.drop !== undefined) connection.terminate()
      else if (effect?.code !== undefined) refuseMessage(connection, message, effect.code, effect.desc ?? '')
      else if (effect?.delayMs !== undefined) setTimeout(handle, effect.delayMs, message)
      else handle(message)
    },
    close() {
      isClosed = true
    },
  }
}
