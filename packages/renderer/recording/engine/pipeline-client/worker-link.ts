/*
 * Carries messages between the page and one pipeline worker, and decides when that worker has
 * failed. Outgoing audio passes through the burst order and is counted as backlog until the worker
 * reports it consumed; other messages except pings first push out the audio that is held. Incoming
 * messages update the progress counts, settle waiting gate closes and become session signals.
 * Failures meet in `fail`, which either ends the worker or leaves it alive so that a later `close`
 * can still save its audio.
 */
import { createDeferred, type Deferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import { FRAME_SAMPLES, type PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import {
  isPcmMessage,
  type PcmMessage,
  type PersistFailureReason,
  type PipelineBoundary,
  type PipelineInbound,
  type PipelineOutbound,
  type WorkerErrorMessage,
} from '../../workers/pipeline/pipeline-messages'
import type { FaultReportOptions, RecordingFaultReporter } from '../faults/fault-reporter'
import { MAX_UNANSWERED_PINGS, PCM_BACKLOG_BYTES, PIPELINE_CLOSE_TIMEOUT_MS, WORKER_PING_INTERVAL_MS } from '../limits'
import { CustodyError, createNamedError, type FaultReference } from '../recording-failure'
import type { HostSignal } from '../session/session-events'
import type { SourceName } from '../session/session-state'
import type { MeterReading } from '../session/session-store'
import { createBurstOrder } from './burst-order'

export type PipelineWorker = Pick<Worker, 'postMessage' | 'terminate' | 'onmessage' | 'onerror'>

/** One frame as it was written: interleaved 16-bit samples. */
export interface AnnouncedFrame {
  readonly seq: number
  readonly data: Uint8Array
}

export interface WorkerLinkOptions {
  readonly worker: PipelineWorker
  readonly identity: { readonly recordingId: string; readonly channels: PcmChannels }
  readonly reporter: RecordingFaultReporter
  captureState(): 'recording' | 'paused' | 'closed'
  signal(event: HostSignal): void
  frame(frame: AnnouncedFrame): void
  meter(source: SourceName, reading: MeterReading): void
  onSourceStalled(source: SourceName): void
  /** Nothing more can be recorded. Audio that the worker still holds is written by `close`, if the worker lives. */
  onFatal(error: CustodyError): void
}

const FAILURE_CODES = {
  'storage-full': 'storage-full',
  'storage-unavailable': 'storage-unavailable',
  io: 'persist-failed',
} as const

/**
 * A message port cannot be copied, only transferred, so it has to be listed here. PCM buffers are
 * transferred in `sendPcm`.
 */
function transferOf(message: PipelineInbound): Transferable[] {
  return message.type === 'open' && message.transport.kind === 'port' ? [message.transport.port] : []
}

/** The page's end of one pipeline worker: what was sent, what it has answered, and its failures. */
export function createWorkerLink(options: WorkerLinkOptions) {
  const { worker, reporter, signal } = options
  let isAlive = true
  const burstOrder = createBurstOrder(sendPcm)
  const origin = reporter.captureOrigin(options.identity, undefined, () => isAlive)
  /** In samples; null until the first message of its kind. */
  const progress: Record<'receivedSampleCount' | 'writtenSampleCount' | 'flushedSampleCount', number | null> = {
    receivedSampleCount: null,
    writtenSampleCount: null,
    flushedSampleCount: null,
  }
  /** One for every gate close that the worker has not answered yet. */
  const gateCloses: Deferred<void>[] = []
  let closing: Deferred<PipelineBoundary> | null = null
  let lastWorkerError: { readonly fault: FaultReference; readonly message: WorkerErrorMessage } | null = null
  // Bytes posted as PCM that the worker has not yet reported as consumed.
  let backlogBytes = 0
  let unansweredPings = 0
  /** Runs from the worker's first message on: loading it may take any time. */
  let pingTimer: ReturnType<typeof setInterval> | undefined

  function report(error: unknown, details: FaultReportOptions): FaultReference {
    // The context of the single report comes last and wins over the common values.
    const context = { captureState: options.captureState(), ...progress, ...details.context }
    return reporter.report(error, { ...details, origin, context })
  }

  function releaseGateWaiters(): void {
    // The entries stay in the list, because the worker still answers each close. If they were
    // removed, a late answer would settle a newer close that is not written yet.
    for (const close of gateCloses) close.resolve()
  }

  /** Terminates the worker. A close that is waiting fails with the reason. */
  function end(reason: unknown): void {
    isAlive = false
    clearInterval(pingTimer)
    worker.onmessage = worker.onerror = null
    worker.terminate()
    releaseGateWaiters()
    closing?.reject(reason)
  }

  // With `endsWorker` the worker is already gone when `onFatal` runs, so the owner finds `isAlive`
  // false and does not try to save. Otherwise only the waiting close is rejected, and it can be
  // repeated.
  function fail(message: string, reason: PersistFailureReason, fault: FaultReference, endsWorker: boolean): void {
    const error = new CustodyError(message, FAILURE_CODES[reason], fault)
    if (endsWorker) end(error)
    releaseGateWaiters()
    closing?.reject(error)
    options.onFatal(error)
  }

  function reportAndFail(message: string, details: FaultReportOptions, endsWorker: boolean): void {
    fail(message, 'io', report(new Error(message), details), endsWorker)
  }

  function onWorkerError(message: WorkerErrorMessage): void {
    const { name, stack, context } = message
    const fault = report(Object.assign(createNamedError(name, message.message), { stack }), {
      scope: 'pipeline:worker-message',
      fingerprint: name === 'QuotaExceededError' ? ['storage', 'storage-full'] : ['worker', name],
      context: { workerContext: context },
    })
    // Kept for `onPersistFailed`, which reuses this fault instead of reporting the same problem
    // twice.
    lastWorkerError = { fault, message }
  }

  function onPersistFailed(reason: PersistFailureReason, isPaired: boolean): void {
    const paired = isPaired ? lastWorkerError : null
    // Cleared even when unpaired, so an old error cannot be blamed for a later failure.
    lastWorkerError = null
    const text = paired?.message.message ?? `Recording audio could not be stored (${reason})`
    const fault =
      paired?.fault ?? report(new Error(text), { scope: 'pipeline:persist', fingerprint: ['storage', reason] })
    // A worker whose pipeline did not open holds nothing worth saving.
    fail(text, reason, fault, paired?.message.context === 'open')
  }

  /** A worker that is ended from outside, or hangs, raises no event. */
  function ping(): void {
    const details = { scope: 'pipeline:worker-silent', fingerprint: ['worker', 'silent'] } as const
    // Counts before the answer arrives. With a limit of 2, two pings go out unanswered and the
    // third tick ends the worker.
    if (unansweredPings++ < MAX_UNANSWERED_PINGS) post({ type: 'ping' })
    else reportAndFail('Pipeline worker stopped answering', details, true)
  }

  function onMessage(message: PipelineOutbound): void {
    // Any message proves that the worker lives, not only a pong.
    unansweredPings = 0
    pingTimer ??= setInterval(ping, WORKER_PING_INTERVAL_MS)
    switch (message.type) {
      case 'pong':
        break
      case 'pcm-consumed':
        backlogBytes -= message.byteLength
        break
      case 'frame':
        // `seq` counts from zero, so frame 0 stands for `FRAME_SAMPLES` samples received.
        progress.receivedSampleCount = (message.seq + 1) * FRAME_SAMPLES
        options.frame({ seq: message.seq, data: new Uint8Array(message.buffer) })
        break
      case 'frames-persisted':
        progress.writtenSampleCount = (message.upToSeq + 1) * FRAME_SAMPLES
        signal({ type: 'FRAMES_PERSISTED', upToSeq: message.upToSeq })
        break
      case 'frames-flushed':
        progress.flushedSampleCount = (message.upToSeq + 1) * FRAME_SAMPLES
        signal({ type: 'FRAMES_FLUSHED', upToSeq: message.upToSeq, tailBytes: message.tailBytes })
        break
      case 'gate-closed':
        // Answers carry no id: they are matched to gate closes in the order of sending.
        gateCloses.shift()?.resolve()
        break
      case 'level':
        options.meter(message.source, { rms: message.rms, peak: message.peak })
        break
      case 'source-stalled':
        reporter.breadcrumb('source-stalled', { source: message.source })
        options.onSourceStalled(message.source)
        break
      case 'worker-error':
        onWorkerError(message)
        break
      case 'persist-failed':
        onPersistFailed(message.reason, message.pairedWorkerError)
        break
      case 'closed':
        closing?.resolve({ totalFrames: message.totalFrames, tailBytes: message.tailBytes })
        // Comes after the resolve, since `end` also rejects `closing`; a promise that is already
        // settled ignores that.
        end(null)
        break
      default:
        report(new Error('Unhandled pipeline worker message'), {
          scope: 'pipeline:worker-message',
          fingerprint: ['protocol', 'pipeline-outbound'],
        })
    }
  }

  function post(message: PipelineInbound): void {
    if (!isAlive) return
    if (isPcmMessage(message)) {
      burstOrder.push(message)
      return
    }
    // Held audio must not be overtaken by a gate, flush or close. A ping has no place in that
    // order and leaves the burst waiting.
    if (message.type !== 'ping') burstOrder.release()
    if (message.type === 'gate' && !message.open) gateCloses.push(createDeferred())
    worker.postMessage(message, transferOf(message))
  }

  function sendPcm(message: PcmMessage): void {
    if (!isAlive) return
    // Read before the transfer, which detaches the buffer and leaves its length at zero.
    backlogBytes += message.buffer.byteLength
    worker.postMessage(message, [message.buffer])
    if (backlogBytes <= PCM_BACKLOG_BYTES) return
    const details = { scope: 'pipeline:persist', fingerprint: ['storage', 'pcm-backlog'] } as const
    // The worker is only behind, not dead, so it is kept alive for a close that writes the
    // backlog.
    reportAndFail('PCM backlog exceeded the local custody budget', details, false)
  }

  worker.onmessage = ({ data }: MessageEvent<PipelineOutbound>) => onMessage(data)
  worker.onerror = (event) => {
    event.preventDefault()
    const details = { scope: 'pipeline:worker-onerror', fingerprint: ['worker', 'onerror'] } as const
    reportAndFail(event.message || 'Pipeline worker crashed', details, true)
  }

  return {
    post,
    report,
    end,
    releaseGateWaiters,
    isAlive: () => isAlive,
    /** Resolves once the worker has written everything from before the last gate close. */
    gateClosed: async () => gateCloses.at(-1)?.promise,

    /** Resolves with the final boundary and ends the worker. After a failed write it may be tried again. */
    async close(): Promise<PipelineBoundary> {
      // Set before posting, so that the answer or a failure finds a promise to settle.
      closing = createDeferred()
      const { promise } = closing
      post({ type: 'close' })
      const outcome = await withinBudget(promise, PIPELINE_CLOSE_TIMEOUT_MS)
      const details = { scope: 'pipeline:close', fingerprint: ['worker', 'close-timeout'] } as const
      // Rejects `promise` through `closing`, which is therefore cleared only afterwards. The
      // return below then passes that rejection to the caller.
      if (outcome.kind === 'timed-out') reportAndFail('Pipeline worker did not close', details, true)
      closing = null
      return promise
    },
  }
}
