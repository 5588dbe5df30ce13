import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import type { PipelineBoundary, PipelineInbound, PipelineTransport } from '../../workers/pipeline/pipeline-messages'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { createMicrophoneController, type MicrophoneControllerOptions } from '../microphone/microphone-controller'
import type { CustodyError } from '../recording-failure'
import type { HostSignal, PlannedSource } from '../session/session-events'
import type { CaptureBridge } from './system-audio-capture'
import { createSystemSource } from './system-source'
import { createWorkerLink, type PipelineWorker, type WorkerLinkOptions } from './worker-link'

export interface PipelinePlan {
  readonly directory: string
  readonly channels: PcmChannels
  readonly sources: readonly PlannedSource[]
  readonly resume: PipelineBoundary
  readonly transport: PipelineTransport
}

export interface PipelineRunOptions
  extends Pick<WorkerLinkOptions, 'frame' | 'meter'>,
    Pick<MicrophoneControllerOptions, 'listDevices' | 'openCapture' | 'readCaptureTime'> {
  readonly bridge: CaptureBridge
  readonly reporter: RecordingFaultReporter
  signal(event: HostSignal): void
  createWorker(): PipelineWorker
}

export type PipelineRun = ReturnType<typeof startPipelineRun>

/** One pipeline from its opening to its close: a worker of its own and the two sources that feed it. */
export function startPipelineRun(plan: PipelinePlan, options: PipelineRunOptions) {
  const { reporter, signal } = options
  /** "draining" still forwards the microphone's last audio. "failed" waits for a close that saves the backlog. */
  let stage: 'open' | 'draining' | 'failed' | 'closed' = 'open'
  let failure: unknown
  let closing: Promise<PipelineBoundary> | null = null
  let isGateOpen = true
  /** Finishes the pause or suspension that is waiting for the microphone. Anything newer replaces it. */
  let afterMicrophoneDrain: (() => void) | null = null

  const post = (message: PipelineInbound) => (stage === 'open' || stage === 'draining') && link.post(message)
  const link = createWorkerLink({
    ...options,
    worker: options.createWorker(),
    identity: { recordingId: plan.directory, channels: plan.channels },
    captureState: () => (stage !== 'open' ? 'closed' : isGateOpen ? 'recording' : 'paused'),
    onSourceStalled: (source) => source === 'system' && system.markStalled(),
    onFatal,
  })
  const microphone = createMicrophoneController({ ...options, post })
  const system = createSystemSource({
    ...options,
    reporter: { ...reporter, report: (error, details = {}) => link.report(error, details) },
    post,
    isRecording: () => stage === 'open' && isGateOpen,
    onHealthChanged: microphone.setSystemHealthy,
  })

  function closeSources(): void {
    afterMicrophoneDrain = null
    microphone.close()
    system.stop()
  }

  function onFatal(error: CustodyError): void {
    stage = 'failed'
    failure = error
    closeSources()
    const { code, message, fault } = error
    signal({ type: 'PERSIST_FAILED', error: { code, origin: 'pipeline', retryable: true, message, fault } })
  }

  function openSources(sources: readonly PlannedSource[]): void {
    finishMicrophoneDrain()
    microphone.setMonitoringActive(isGateOpen)
    for (const planned of sources) {
      if (planned.source === 'microphone') microphone.open(planned.deviceId)
      else system.start()
    }
  }

  function finishMicrophoneDrain(): void {
    const finish = afterMicrophoneDrain
    afterMicrophoneDrain = null
    finish?.()
  }

  /** The worker's gate stays open until the microphone has delivered what it captured before now. */
  async function closeGate(beforeGateCloses?: () => void): Promise<void> {
    isGateOpen = false
    microphone.setMonitoringActive(false)
    const finish = () => {
      beforeGateCloses?.()
      post({ type: 'gate', open: false })
    }
    afterMicrophoneDrain = finish
    const drain = microphone.setGate(false)
    if (drain) await drain
    if (afterMicrophoneDrain !== finish) return
    finishMicrophoneDrain()
    await link.gateClosed()
  }

  function openGate(): void {
    isGateOpen = true
    afterMicrophoneDrain = null
    link.releaseGateWaiters()
    system.markResumed()
    void microphone.setGate(true)
    microphone.setMonitoringActive(true)
    post({ type: 'gate', open: true })
    microphone.checkHealth()
  }

  async function drainAndClose(): Promise<PipelineBoundary> {
    if (stage === 'open') {
      stage = 'draining'
      afterMicrophoneDrain = null
      link.releaseGateWaiters()
      await microphone.drain()
    }
    closeSources()
    if (!link.isAlive()) throw failure
    const boundary = await link.close()
    stage = 'closed'
    return boundary
  }

  /** Wraps an operation that only makes sense while the pipeline is open. */
  function whileOpen<Args extends unknown[], Result>(operation: (...args: Args) => Result) {
    return (...args: Args) => (stage === 'open' ? operation(...args) : undefined)
  }

  const { directory, channels, sources, resume, transport } = plan
  post({ type: 'open', sessionId: directory, channels, sources, resume, transport })
  openSources(sources)

  return {
    /** Opens the sources again after they were closed or have all failed. The gate stays as it is. */
    openSources: whileOpen(openSources),
    openGate: whileOpen(openGate),
    /** Resolves once the audio from before the pause is on disk, or something newer has overtaken the pause. */
    closeGate: whileOpen(() => closeGate()),
    suspend: whileOpen(() => {
      const closed = closeGate(() => {
        microphone.close()
        post({ type: 'remove-source', source: 'microphone' })
      })
      system.stop()
      post({ type: 'remove-source', source: 'system' })
      // The machine may fall asleep before the microphone has drained.
      post({ type: 'flush' })
      return closed
    }),
    flush: whileOpen(() => void post({ type: 'flush' })),
    checkHealth: whileOpen(microphone.checkHealth),
    reopenMic: whileOpen((deviceId: string | null) => {
      finishMicrophoneDrain()
      microphone.reopen(deviceId)
    }),
    setSystemCapture: whileOpen((enabled: boolean) => {
      if (enabled) return system.start()
      system.stop()
      post({ type: 'remove-source', source: 'system' })
    }),

    /** Repeated calls share one close. After a failed write a later call tries again, as long as the worker lives. */
    drainAndClose(): Promise<PipelineBoundary> {
      closing ??= drainAndClose().catch((error: unknown) => {
        closing = null
        throw error
      })
      return closing
    },

    stage: () => stage,
    /** False once the worker is gone: only the file can then tell where the audio ends. */
    isAlive: link.isAlive,

    /** Ends capture and the worker at once. Audio that is not on disk yet is lost. */
    stopForDiscard(): void {
      stage = 'closed'
      failure = new Error('Recording capture discarded by its owner')
      closeSources()
      link.end(failure)
    },
  }
}
