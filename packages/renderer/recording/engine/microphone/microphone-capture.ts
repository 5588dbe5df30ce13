import { abortable } from '#shared/async/abortable'
import { createDisposables } from '#shared/state/disposables'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { MICROPHONE_STAGE_TIMEOUT_MS } from '../limits'
import type { CapturedDevice, MicrophoneSignal } from '../microphone-status'
import { createNamedError, errorConstraintOf, errorNameOf } from '../recording-failure'
import type { MicrophoneDevice } from '../session/session-state'
import { runCaptureWorklet } from './capture-worklet'
import { isAliasDeviceId, resolveMicrophoneDevice } from './devices'
import { requestMicrophoneInHiddenFrame } from './hidden-frame'
import { createSignalMonitor } from './signal-monitor'
import { type ReadPath, type ReadPathOptions, readMicrophoneTrack, type SampleSink } from './track-reader'

/** "system-echo" also cancels everything that the system plays, and needs capture timestamps. */
export type ProcessingMode = 'standard' | 'system-echo'

export interface MicrophoneCaptureOptions extends SampleSink {
  /** The user's choice; null chooses automatically. */
  readonly deviceId: string | null
  readonly processingMode: ProcessingMode
  /** Aborts the opening; an open capture ends with `stop`. */
  readonly signal: AbortSignal
  readonly reporter: RecordingFaultReporter
  listDevices(): Promise<readonly MicrophoneDevice[]>
  onSignal(signal: MicrophoneSignal): void
}

export interface MicrophoneCapture {
  readonly processingMode: ProcessingMode
  readonly device: CapturedDevice
  isEnded(): boolean
  setMonitoringActive(isActive: boolean): void
  stop(): void
}

type Stages = ReturnType<typeof createStages>

/** Each stage of the opening has a deadline of its own. */
function createStages({ signal, reporter }: MicrophoneCaptureOptions) {
  const deadline = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    signal: AbortSignal.any([signal, deadline.signal]),
    enter(stage: keyof typeof MICROPHONE_STAGE_TIMEOUT_MS): void {
      reporter.breadcrumb('mic-capture-stage', { stage })
      clearTimeout(timer)
      const expire = () => deadline.abort(createNamedError('TimeoutError', `Microphone ${stage} timed out`))
      timer = setTimeout(expire, MICROPHONE_STAGE_TIMEOUT_MS[stage])
    },
    end: () => clearTimeout(timer),
  }
}

async function connect(options: MicrophoneCaptureOptions, stages: Stages) {
  const { processingMode, reporter } = options
  stages.enter('selection')
  const id = resolveMicrophoneDevice(await abortable(options.listDevices(), stages.signal), options.deviceId)
  const constraints = {
    channelCount: 1,
    sampleRate: { ideal: 48_000 },
    echoCancellation: processingMode === 'system-echo' ? { exact: 'all' } : true,
    noiseSuppression: false,
    autoGainControl: false,
  }
  const request = (match: 'exact' | 'ideal') => {
    stages.enter('connection')
    return requestMicrophoneInHiddenFrame({ constraints, device: id === null ? null : { id, match } }, stages.signal)
  }

  try {
    return { microphone: await request('exact'), pinnedId: id }
  } catch (error) {
    const isAutomatic = id !== null && id !== options.deviceId
    if (errorNameOf(error) !== 'OverconstrainedError' || !isAutomatic || processingMode !== 'standard') throw error
    reporter.breadcrumb('mic-capture-relaxed', { constraint: errorConstraintOf(error) ?? 'unknown' })
    return { microphone: await request('ideal'), pinnedId: null }
  }
}

async function openReadPath(stream: MediaStream, mode: ProcessingMode, options: ReadPathOptions): Promise<ReadPath> {
  const [track] = stream.getAudioTracks()
  const cancelsSystemEcho = mode === 'system-echo'
  if (cancelsSystemEcho && String(track?.getSettings().echoCancellation) !== 'all') {
    throw createNamedError('NotSupportedError', 'System echo cancellation was not selected')
  }
  const reader = track && (await readMicrophoneTrack(track, options, cancelsSystemEcho))
  if (reader) return reader
  if (cancelsSystemEcho)
    throw createNamedError('NotSupportedError', 'System echo cancellation requires capture timestamps')
  return runCaptureWorklet(stream, options)
}

/** Resolves once the microphone has delivered its first samples. A failure releases everything it acquired. */
export async function openMicrophoneCapture(options: MicrophoneCaptureOptions): Promise<MicrophoneCapture> {
  const { processingMode, reporter, onError, onTrackStatus } = options
  const stages = createStages(options)
  const owned = createDisposables()
  try {
    const { microphone, pinnedId } = await connect(options, stages)
    owned.add(microphone.release)
    stages.enter('samples')

    const [track] = microphone.stream.getAudioTracks()
    const listening = new AbortController()
    owned.add(() => listening.abort())
    for (const [event, status] of [
      ['mute', 'muted'],
      ['unmute', 'unmuted'],
      ['ended', 'ended'],
    ] as const) {
      track?.addEventListener(event, () => onTrackStatus(status), { signal: listening.signal })
    }
    const monitor = createSignalMonitor(options.onSignal, processingMode === 'system-echo')
    owned.add(() => monitor.setActive(false))

    const onChunk: SampleSink['onChunk'] = (chunk) => {
      monitor.observe(chunk.samples)
      options.onChunk(chunk)
    }
    const sink = { onChunk, onError, onTrackStatus }
    const readPath = await openReadPath(microphone.stream, processingMode, { signal: stages.signal, sink, reporter })
    owned.add(() => void readPath.close())
    stages.signal.throwIfAborted()
    const isEnded = () => track?.readyState === 'ended'
    if (track?.muted || isEnded()) {
      throw createNamedError('NotReadableError', 'Microphone is unavailable after producing samples')
    }

    const { deviceId, groupId } = microphone.device
    return {
      processingMode,
      device: {
        deviceId: deviceId && !isAliasDeviceId(deviceId) ? deviceId : pinnedId,
        label: track?.label ?? '',
        groupId,
      },
      isEnded,
      setMonitoringActive: (isActive) => monitor.setActive(isActive && !listening.signal.aborted),
      stop: owned.dispose,
    }
  } catch (error) {
    owned.dispose()
    throw error
  } finally {
    stages.end()
  }
}
