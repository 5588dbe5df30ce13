/*
 * Turns messages to and from the text helper into promises. Each request gets a random id, is
 * entered in the shared map of pending requests and is then written to the process; whoever holds
 * the map passes events and failures back through its entry. Whatever comes first, a reply, a
 * failure or a timeout, clears the timer and the abort listener, removes the entry and resolves
 * the promise. Failures are results here and not rejections.
 */
import { randomUUID } from 'node:crypto'
import type { DeliveryHooks } from '../ports/text-services'
import type { KeystrokeProcess, ProcessFailure } from './keystroke-process'
import type {
  NativeEventOf,
  NativeTransactionEvent,
  SelectionObservationReason,
  SelectionObservationRequest,
  TransactionCommand,
} from './native-transaction-protocol'

const OBSERVE_SELECTION_TIMEOUT_MS = 260
/** The helper handles one request after the other, and may still be writing earlier words. */
const TRANSACTION_TIMEOUT_MS = 10_000

export type TransactionFailure = ProcessFailure | 'capture-cancelled'

/**
 * Sending is the same for every command; decode and onFailure turn its outcome into the result
 * that the caller expects.
 */
export interface TransactionRequest<Result> {
  readonly command: TransactionCommand
  readonly signal?: AbortSignal
  readonly hooks?: DeliveryHooks
  /** Undefined for an event that is not a reply to this request. */
  decode(event: NativeTransactionEvent): Result | undefined
  /** `sent` tells whether the helper had been told to go ahead. */
  onFailure(reason: TransactionFailure, sent: boolean): Result
}

export type SelectionObservation =
  | NativeEventOf<'observation'>
  | { readonly reason: SelectionObservationReason | ProcessFailure; readonly anchor: null; readonly sourceRect: null }

export interface PendingRequest {
  readonly process: KeystrokeProcess
  accept(event: NativeTransactionEvent): boolean
  fail(reason: ProcessFailure): void
  /** Missing where the clipboard has no part in it. */
  commit?(): void
  onClipboardWritten?(): void
}

/** The requests without an answer, by their ids. */
export type PendingRequests = Map<string, PendingRequest>

/** Sends one request and waits for its reply, its timeout, or the exit of its process, whichever comes first. */
export function sendTransaction<Result>(
  process: KeystrokeProcess,
  pending: PendingRequests,
  request: TransactionRequest<Result>,
): Promise<Result> {
  const { command, signal, hooks } = request
  const id = randomUUID()

  return new Promise((resolve) => {
    let sent = false
    // Fails the whole process and not just this request, because the helper works through requests
    // in turn and one that hangs holds up the rest.
    const timer = setTimeout(() => process.fail('helper-timeout'), TRANSACTION_TIMEOUT_MS)

    function finish(result: Result): void {
      clearTimeout(timer)
      process.endSnapshot(id)
      signal?.removeEventListener('abort', handleAbort)
      pending.delete(id)
      resolve(result)
    }
    const fail = (reason: TransactionFailure) => finish(request.onFailure(reason, sent))
    const cancel = () => process.write({ type: 'cancel', id })

    // A capture ends at once. Any other command is only told to cancel and stays pending until the
    // helper replies or fails, so its real outcome is still reported.
    function handleAbort(): void {
      cancel()
      if (command.type === 'capture') fail('capture-cancelled')
    }

    function commit(): void {
      if (sent) return
      // An aborted request can still be pending here, and must not get the go-ahead any more.
      if (signal?.aborted) {
        cancel()
        fail('helper-unavailable')
        return
      }
      // Set before the write, so that a failure during it is reported with sent as true.
      sent = true
      if (!process.write({ type: 'commit', id })) process.fail('helper-unavailable')
    }

    signal?.addEventListener('abort', handleAbort, { once: true })
    // Entered before the command is written, so that a reply finds its request.
    pending.set(id, {
      process,
      fail,
      commit,
      onClipboardWritten: hooks?.onClipboardWritten,
      accept(event) {
        const result = request.decode(event)
        // Leaves the request pending and its timer running.
        if (result === undefined) return false
        if (event.type === 'delivery') process.noteDelivered(id)
        finish(result)
        return true
      },
    })
    if (!process.write({ ...command, id })) fail('helper-unavailable')
  })
}

/** Asks where the selection is on screen. */
export function askForSelection(
  process: KeystrokeProcess,
  pending: PendingRequests,
  input: SelectionObservationRequest,
  signal?: AbortSignal,
): Promise<SelectionObservation> {
  const id = randomUUID()

  return new Promise((resolve) => {
    // Gives up this question alone and leaves the process in use, unlike the timeout of a
    // transaction.
    const timer = setTimeout(() => abandon('geometry-timeout'), OBSERVE_SELECTION_TIMEOUT_MS)
    const handleAbort = () => abandon('observation-cancelled')

    function finish(observation: SelectionObservation): void {
      clearTimeout(timer)
      signal?.removeEventListener('abort', handleAbort)
      pending.delete(id)
      resolve(observation)
    }
    const fail = (reason: SelectionObservationReason | ProcessFailure) =>
      finish({ reason, anchor: null, sourceRect: null })

    function abandon(reason: SelectionObservationReason): void {
      // Tells the helper first, as the request is forgotten once fail has run.
      process.write({ type: 'cancel_observation', id })
      fail(reason)
    }

    signal?.addEventListener('abort', handleAbort, { once: true })
    pending.set(id, {
      process,
      fail,
      accept(event) {
        if (event.type !== 'observation') return false
        finish(event)
        return true
      },
    })
    if (!process.write({ type: 'observe_selection', id, ...input })) fail('helper-unavailable')
  })
}
