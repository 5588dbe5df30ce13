import type { Socket } from 'node:net'
import type { RadioFailure, RadioMessage } from '../radio-protocol'

/** The SDK at the other end of one scan, connection or firmware update. */
export interface RadioPeer {
  /** Aborts when the activity ends, whichever side ends it. */
  readonly signal: AbortSignal
  send(message: RadioMessage): void
  fail(failure: RadioFailure): void
}

export function createRadioPeer(socket: Socket): RadioPeer {
  const lifetime = new AbortController()
  socket.once('close', () => lifetime.abort())

  function send(message: RadioMessage): void {
    if (!lifetime.signal.aborted) socket.write(`${JSON.stringify(message)}\n`)
  }

  return {
    signal: lifetime.signal,
    send,
    fail(failure) {
      send({ type: 'failed', failure })
      lifetime.abort()
      socket.end()
    },
  }
}
