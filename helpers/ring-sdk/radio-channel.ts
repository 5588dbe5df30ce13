import { connect } from 'node:net'
import { createInterface } from 'node:readline'
import { createDeferred } from '#shared/async/deferred'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { RingSdkError } from '#shared/ring-domain/ring-errors'
import {
  RADIO_FAILURES,
  type RadioFailure,
  type RadioMessage,
  type RadioRequest,
  radioMessageSchema,
} from './radio-protocol'

export interface RadioChannel {
  /** Resolves when the opening request has succeeded, and rejects when the channel ends before that. */
  readonly done: Promise<void>
  send(request: RadioRequest): void
  close(reason: RingSdkError): void
}

export interface RadioChannelListener {
  onMessage(message: RadioMessage): void
  /** Called once, whichever side ended the channel. */
  onEnd?(reason: RingSdkError): void
}

export function toRingSdkError({ code, message }: RadioFailure): RingSdkError {
  return new RingSdkError(code, message)
}

/** Opens one socket to the simulator. A simulator that is not running counts as a radio that is switched off. */
export function openRadioChannel(request: RadioRequest, listener: RadioChannelListener): RadioChannel {
  const socketPath = process.env.TESSALOOM_RING_SOCKET
  if (!socketPath) throw toRingSdkError(RADIO_FAILURES.missing)
  const socket = connect(socketPath)
  const done = createDeferred()
  let hasEnded = false

  function close(reason: RingSdkError): void {
    if (hasEnded) return
    hasEnded = true
    socket.destroy()
    done.reject(reason)
    listener.onEnd?.(reason)
  }

  function receive(line: string): void {
    // A peer that is killed while writing leaves half a line; the closing socket reports the loss.
    const message = parseJsonAs(radioMessageSchema, line)
    if (hasEnded || message === null) return
    if (message.type === 'done') done.resolve()
    else if (message.type === 'failed') close(toRingSdkError(message.failure))
    else listener.onMessage(message)
  }

  const send = (next: RadioRequest) => void socket.write(`${JSON.stringify(next)}\n`)
  const loseRadio = () => close(toRingSdkError(RADIO_FAILURES.off))
  socket.on('error', loseRadio).on('close', loseRadio)
  createInterface({ input: socket }).on('line', receive).on('error', loseRadio)
  send(request)
  return { done: done.promise, send, close }
}
