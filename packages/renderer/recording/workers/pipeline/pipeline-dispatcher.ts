/*
 * Runs messages and periodic flushes through one promise queue, so that no write overlaps a flush.
 * A task that fails stops the flush timer, is announced to the page and switches the dispatcher to
 * holding: audio for an open pipeline goes to the backlog, and other messages except "close" and
 * "ping" are dropped. Closing pushes the backlog into the same pipeline and tries to finish it.
 * When that succeeds, the state is as at the start and another recording can be opened.
 */
import { describeErrorStack } from '#renderer/foundation/errors/describe-error'
import { isVaultError } from '#shared/recording-domain/storage/vault-result'
import { FLUSH_INTERVAL_MS } from '../../engine/limits'
import { errorMessageOf, errorNameOf } from '../../engine/recording-failure'
import type { FrameStore } from './framing-engine'
import { createPipeline, type Pipeline, type PostToPage } from './open-pipeline'
import {
  isPcmMessage,
  type OpenPipelineMessage,
  type PcmMessage,
  type PersistFailureReason,
  type PipelineInbound,
  type WorkerErrorMessage,
} from './pipeline-messages'

export interface PipelineDispatcherOptions {
  readonly post: PostToPage
  openStore(request: OpenPipelineMessage): Promise<FrameStore>
}

/**
 * Only the two storage codes pass through. A VaultError with another code, such as "corrupted",
 * becomes "io", as does any other error.
 */
function toFailureReason(error: unknown): PersistFailureReason {
  const code = isVaultError(error) ? error.code : null
  return code === 'storage-full' || code === 'storage-unavailable' ? code : 'io'
}

/** Handles the page's messages and the periodic flush strictly one after another. Returns the message handler. */
export function createPipelineDispatcher({ post, openStore }: PipelineDispatcherOptions) {
  let pipeline: Pipeline | null = null
  let queue = Promise.resolve()
  let flushTimer: ReturnType<typeof setInterval> | undefined
  let isFlushQueued = false
  /** Audio that arrived after a failure; null while nothing has failed. */
  let backlog: PcmMessage[] | null = null

  function announceFailure(error: Omit<WorkerErrorMessage, 'type'>, reason: PersistFailureReason): void {
    post({ type: 'worker-error', ...error })
    post({ type: 'persist-failed', reason, pairedWorkerError: true })
  }

  function failPipeline(error: unknown, context: WorkerErrorMessage['context']): void {
    clearInterval(flushTimer)
    // A backlog that exists already is kept, so a close that fails does not discard the audio
    // still held.
    backlog ??= []
    const reason = toFailureReason(error)
    // A full disk gets the name that browsers use for it, whatever the caught error was called.
    const name = reason === 'storage-full' ? 'QuotaExceededError' : errorNameOf(error, 'Error')
    announceFailure({ name, message: errorMessageOf(error), stack: describeErrorStack(error), context }, reason)
  }

  function enqueue(context: WorkerErrorMessage['context'], task: () => Promise<void>): void {
    // Each task has its own catch, because a rejected queue would skip all tasks after it.
    queue = queue.then(task).catch((error: unknown) => failPipeline(error, context))
  }

  function queuePeriodicFlush(): void {
    // At most one flush waits at a time, or a slow disk would let them pile up behind the audio.
    if (isFlushQueued) return
    isFlushQueued = true
    enqueue('flush-interval', async () => {
      try {
        // Checked when the task runs and not at the tick, as a task queued earlier may have failed
        // or closed the pipeline since.
        if (backlog === null) await pipeline?.flush('periodic')
      } finally {
        // Reset after a failure too, or a pipeline opened later would never be flushed by the
        // timer.
        isFlushQueued = false
      }
    })
  }

  async function openPipeline(request: OpenPipelineMessage): Promise<void> {
    if (pipeline !== null) throw new Error('Recording pipeline is already open')
    if (request.sources.length === 0) throw new Error('Recording pipeline requires at least one source')
    const store = await openStore(request)
    try {
      pipeline = createPipeline(store, request, post)
    } catch (error) {
      // The pipeline can refuse a resume point, and the store would then stay open with nobody to
      // close it.
      await store.close()
      throw error
    }
    flushTimer = setInterval(queuePeriodicFlush, FLUSH_INTERVAL_MS)
  }

  function requirePipeline(): Pipeline {
    if (pipeline === null) throw new Error('Recording pipeline is not open')
    return pipeline
  }

  /** After a failure this is the retry: the backlog is written first. */
  async function closePipeline(): Promise<void> {
    const closing = requirePipeline()
    clearInterval(flushTimer)
    // Messages leave the backlog one by one, so if a later step fails, the next close does not
    // push the same audio twice.
    for (let held = backlog?.shift(); held !== undefined; held = backlog?.shift()) closing.push(held)
    const boundary = await closing.close()
    // Cleared only after the close succeeded, so that a failed one still has its pipeline for
    // another try.
    pipeline = null
    backlog = null
    post({ type: 'closed', ...boundary })
  }

  async function dispatchPipelineMessage(message: PipelineInbound): Promise<void> {
    if (backlog !== null && message.type !== 'close') {
      // After a failed open there is no pipeline that could take the audio later, so it is not
      // held.
      if (pipeline !== null && isPcmMessage(message)) backlog.push(message)
      return
    }
    switch (message.type) {
      case 'open':
        return openPipeline(message)
      case 'pcm':
      case 'pcm-s16':
        return requirePipeline().push(message)
      case 'remove-source':
        // Source changes without a pipeline are ignored, whereas audio, "gate" and "flush" then
        // count as failures.
        return pipeline?.removeSource(message.source)
      case 'restore-source':
        return pipeline?.restoreSource(message.source)
      case 'attach-source':
        return pipeline?.attachSource(message.source)
      case 'gate':
        requirePipeline().setGate(message.open)
        if (message.open) return
        // Buffered audio, padded where a source lacks samples, is written and synced before the
        // page hears that the gate is closed.
        await requirePipeline().flush('pause')
        return post({ type: 'gate-closed' })
      case 'flush':
        return requirePipeline().flush('explicit')
      case 'close':
        return closePipeline()
      default:
        // Announced without a throw, so the pipeline and its timer go on running.
        announceFailure(
          { name: 'ProtocolError', message: 'Unsupported pipeline inbound message', context: 'dispatch' },
          'io',
        )
    }
  }

  return (message: PipelineInbound): void => {
    if (message.type === 'ping') post({ type: 'pong' })
    else enqueue(message.type === 'open' ? 'open' : 'dispatch', () => dispatchPipelineMessage(message))
  }
}
