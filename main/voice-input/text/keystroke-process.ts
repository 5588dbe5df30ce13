import type { MainLogger } from '#main/lib/logger'
import type { StartHelperProcess } from '#main/native-helpers/helper-process'
import { createDeferred } from '#shared/async/deferred'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import {
  type NativeEventOf,
  type NativeTransactionCommand,
  type NativeTransactionEvent,
  nativeEventSchema,
} from './native-transaction-protocol'

const SNAPSHOT_TIMEOUT_MS = 750
const GRACEFUL_SHUTDOWN_TIMEOUT_MS = 2500
const MAX_STDOUT_BUFFER_CHARS = 256_000
const OBSERVATION_STABILITY_RESET_MS = 10_000

export type ProcessFailure = 'helper-unavailable' | 'helper-protocol' | 'helper-timeout' | 'clipboard-unavailable'

export interface KeystrokeProcessOptions {
  readonly path: string
  readonly startHelperProcess: StartHelperProcess
  readonly log: MainLogger
  /** Handles a message from the helper while it is in use; returns whether it was valid. */
  onEvent(event: NativeTransactionEvent): boolean
  /** It has been up for a while. */
  onStable(): void
  /** It is out of use from now on: its pending requests fail with this reason. */
  onFailed(reason: ProcessFailure): void
  /** The user's clipboard was not restored. */
  onCleanupFailure(): void
  /** It has exited. `isExpected` when it was stopped for being idle. */
  onSettled(isExpected: boolean): void
}

export interface KeystrokeProcess {
  readonly settled: Promise<void>
  /** No clean-up is pending and nothing is retained. */
  isIdle(): boolean
  isInUse(): boolean
  write(command: NativeTransactionCommand): boolean
  /** A clean-up for this request is now pending. */
  oweCleanup(id: string): void
  noteDelivered(id: string): void
  retainObservation(id: string): void
  releaseObservation(id: string): void
  beginSnapshot(id: string): void
  endSnapshot(id: string): void
  fail(reason: ProcessFailure): void
  /** Lets it finish and exit. With `isForgotten` its further output is ignored. */
  shutDown(options?: { readonly isForgotten: boolean }): void
}

/** One run of the text helper, from its start until it is gone. */
export function createKeystrokeProcess(options: KeystrokeProcessOptions): KeystrokeProcess {
  const { log } = options
  /** For each pending clean-up, when its text was delivered. */
  const owedCleanups = new Map<string, number | null>()
  const retainedObservations = new Set<string>()
  const end = createDeferred()
  let phase: 'in-use' | 'retiring' | 'forgotten' | 'settled' = 'in-use'
  let snapshot: { readonly id: string; readonly timer: NodeJS.Timeout } | null = null
  let stabilityTimer: NodeJS.Timeout | undefined
  let killTimer: NodeJS.Timeout | undefined

  const helper = options.startHelperProcess({
    path: options.path,
    args: ['transaction'],
    maxPendingLength: MAX_STDOUT_BUFFER_CHARS,
    onLine: handleLine,
    onOverflow: () => fail('helper-protocol'),
    onInputError: () => fail('helper-unavailable'),
    onError() {
      fail('helper-unavailable')
      settle()
    },
    onExit: settle,
  })

  function handleLine(line: string): void {
    if (phase === 'forgotten' || phase === 'settled') return
    const event = parseJsonAs(nativeEventSchema, line)
    if (event?.type === 'cleanup') finishCleanup(event)
    else if (event?.type === 'ready') awaitStability()
    else if (phase === 'in-use' && !(event && options.onEvent(event))) fail('helper-protocol')
  }

  function awaitStability(): void {
    clearTimeout(stabilityTimer)
    stabilityTimer = setTimeout(options.onStable, OBSERVATION_STABILITY_RESET_MS).unref()
  }

  function finishCleanup({ id, outcome }: NativeEventOf<'cleanup'>): void {
    const deliveredAt = owedCleanups.get(id)
    if (!owedCleanups.delete(id)) return
    if (typeof deliveredAt === 'number') {
      const elapsedMs = performance.now() - deliveredAt
      log.info('voice-input', 'voice input timing', { phase: 'delivery_to_cleanup', elapsedMs, outcome })
    }
    if (outcome === 'failed') options.onCleanupFailure()
  }

  function endSnapshot(): void {
    clearTimeout(snapshot?.timer)
    snapshot = null
  }

  function killAfterGrace(): NodeJS.Timeout {
    return setTimeout(() => {
      helper.kill('SIGKILL')
      settle()
    }, GRACEFUL_SHUTDOWN_TIMEOUT_MS)
  }

  function retire(reason: ProcessFailure): boolean {
    if (phase !== 'in-use') return false
    phase = 'retiring'
    endSnapshot()
    options.onFailed(reason)
    return true
  }

  function fail(reason: ProcessFailure): void {
    if (!retire(reason)) return
    killTimer = killAfterGrace()
    helper.kill('SIGTERM')
  }

  /** Nothing was pasted yet, so there is nothing to wait for, and a helper that hangs would not listen. */
  function abandonSnapshot(): void {
    if (!retire('clipboard-unavailable')) return
    helper.kill('SIGKILL')
    settle()
  }

  function settle(): void {
    if (phase === 'settled') return
    const isExpected = phase === 'forgotten'
    phase = 'settled'
    clearTimeout(stabilityTimer)
    clearTimeout(killTimer)
    endSnapshot()
    if (owedCleanups.size > 0) options.onCleanupFailure()
    end.resolve()
    options.onSettled(isExpected)
  }

  return {
    settled: end.promise,
    isIdle: () => owedCleanups.size === 0 && retainedObservations.size === 0,
    isInUse: () => phase === 'in-use',
    write: (command) => phase === 'in-use' && helper.write(command),
    oweCleanup: (id) => owedCleanups.set(id, null),
    noteDelivered(id) {
      if (owedCleanups.has(id)) owedCleanups.set(id, performance.now())
    },
    retainObservation: (id) => retainedObservations.add(id),
    releaseObservation: (id) => retainedObservations.delete(id),
    beginSnapshot(id) {
      endSnapshot()
      snapshot = { id, timer: setTimeout(abandonSnapshot, SNAPSHOT_TIMEOUT_MS) }
    },
    endSnapshot(id) {
      if (snapshot?.id === id) endSnapshot()
    },
    fail,
    shutDown({ isForgotten } = { isForgotten: false }) {
      if (phase !== 'in-use') return
      helper.write({ type: 'shutdown' })
      endSnapshot()
      phase = isForgotten ? 'forgotten' : 'retiring'
      killTimer = killAfterGrace()
      if (isForgotten) killTimer.unref()
    },
  }
}
