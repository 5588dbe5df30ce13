import { unwrapIpcResult, unwrapIpcResultOr } from '#renderer/foundation/platform/ipc-result'
import { listMicrophones } from '../microphone/devices'
import { openMicrophoneCapture } from '../microphone/microphone-capture'
import type { RecordingHostEvent } from '../session/session-events'
import type { MicrophoneDevice } from '../session/session-state'
import { type PipelinePlan, type PipelineRun, type PipelineRunOptions, startPipelineRun } from './pipeline-run'

export interface PipelineClientOptions extends Pick<PipelineRunOptions, 'bridge' | 'reporter' | 'frame' | 'meter'> {
  signal(event: RecordingHostEvent): void
  /** Whether the recording storage can be used. */
  probeStorage(): Promise<boolean>
}

export interface RecordingPipelineClient {
  /** Starts a worker and the planned sources. The caller owns the run and must close or discard it. */
  open(plan: PipelinePlan, signal: PipelineRunOptions['signal']): PipelineRun
  /** Lists the devices again, and gets back a microphone that went away. */
  checkCaptureHealth(): Promise<void>
  /** Signals whether the storage can be used. */
  probeStorage(): Promise<void>
  /** Signals whether this machine can record what it plays. */
  probeSystemAudio(): Promise<void>
}

function createWorker(): Worker {
  return new Worker(new URL('../../workers/pipeline.worker.ts', import.meta.url), { type: 'module' })
}

/** Connects pipelines to the page: its devices, its workers and the core's capture services. */
export function createRecordingPipelineClient(options: PipelineClientOptions): RecordingPipelineClient {
  const { bridge, reporter, signal } = options
  let latestRun: PipelineRun | null = null

  const isLidClosed = async () => unwrapIpcResultOr(await bridge.isLaptopLidClosed(), null) === true
  const readCaptureTime = async () => unwrapIpcResult(await bridge.readCaptureTime())

  async function listDevices(): Promise<readonly MicrophoneDevice[]> {
    const devices = await listMicrophones(isLidClosed).catch((error: unknown) => {
      reporter.report(error, {
        level: 'warning',
        scope: 'pipeline:device-enumeration',
        fingerprint: ['device', 'enumerate'],
      })
      return []
    })
    signal({ type: 'DEVICES_CHANGED', devices })
    return devices
  }

  async function checkCaptureHealth(): Promise<void> {
    await listDevices()
    latestRun?.checkHealth()
  }

  async function openCapture(request: Parameters<typeof openMicrophoneCapture>[0]) {
    const capture = await openMicrophoneCapture(request)
    // The first capture is what makes the devices' names visible.
    void listDevices()
    return capture
  }

  bridge.onFlush(() => latestRun?.flush())
  navigator.mediaDevices.addEventListener('devicechange', () => void checkCaptureHealth())

  return {
    checkCaptureHealth,
    open(plan, runSignal) {
      runSignal({ type: 'PIPELINE_OPENED', directory: plan.directory })
      latestRun = startPipelineRun(plan, {
        ...options,
        signal: runSignal,
        createWorker,
        listDevices,
        openCapture,
        readCaptureTime,
      })
      return latestRun
    },
    async probeStorage() {
      signal({ type: 'STORAGE_PROBED', ok: await options.probeStorage().catch(() => false) })
    },
    async probeSystemAudio() {
      // Without an answer the microphone records alone, and the next preparation asks again.
      const reply = await bridge.probeAvailability().catch(() => null)
      if (reply?.success) signal({ type: 'PERMISSION_PROBED', systemAvailability: reply.data })
    },
  }
}
