/*
 * Runs the system-audio capture for a pipeline and turns what it delivers into worker messages and
 * session signals. `start` attaches the source and begins listening; frames then go to the worker
 * while the pipeline records. Health is tracked apart from that and handed on through
 * `onHealthChanged`, only when it changes. A hard failure stops the capture, removes the source
 * from the worker and signals the failure, after which `start` can be called again.
 */
import type { AudioteeWatchdogEvent, SystemAudioFrame } from '#shared/ipc/recording-capture'
import { toExactBuffer } from '#shared/recording-domain/storage/bytes'
import { BYTES_PER_SAMPLE } from '#shared/recording-domain/storage/pcm-geometry'
import type { Off } from '#shared/state/disposables'
import type { PipelineInbound } from '../../workers/pipeline/pipeline-messages'
import type { RecordingFaultReporter } from '../faults/fault-reporter'
import { SAMPLES_PER_MS } from '../limits'
import type { RecordingFailure } from '../recording-failure'
import type { HostSignal } from '../session/session-events'
import { type CaptureBridge, createSystemAudioCapture, toSystemAudioFailure } from './system-audio-capture'

export interface SystemSourceOptions {
  readonly bridge: CaptureBridge
  readonly reporter: Pick<RecordingFaultReporter, 'report' | 'breadcrumb'>
  signal(event: HostSignal): void
  post(message: PipelineInbound): void
  /** Frames that arrive while this is false are dropped, not queued. */
  isRecording(): boolean
  onHealthChanged(isHealthy: boolean): void
}

const source = 'system'

/** The system audio of the open pipeline. It is healthy once it has delivered something other than silence. */
export function createSystemSource(options: SystemSourceOptions) {
  const { bridge, reporter, signal, post } = options
  let stopCapture: Off | null = null
  let isHealthy = false
  /** Heard since the last hard failure: a restart is then trusted at once. */
  let isProven = false
  /** Set from a resume until the next frame, which began during the pause. */
  let resumedAtMs: number | null = null

  function setHealthy(next: boolean): void {
    if (next === isHealthy) return
    isHealthy = next
    options.onHealthChanged(next)
  }

  function stop(): void {
    stopCapture?.()
    stopCapture = null
    setHealthy(false)
  }

  function fail(error: RecordingFailure): void {
    isProven = false
    // The capture stops before the worker removes the source, so `onFrame` posts no samples for a
    // source that is gone.
    stop()
    post({ type: 'remove-source', source })
    signal({ type: 'SOURCE_FAILED', source, error })
  }

  function onFailure(failure: RecordingFailure): void {
    const level = failure.retryable ? 'error' : 'warning'
    const fault = reporter.report(failure, { scope: 'pipeline:system-capture', level })
    if (failure.code === 'system-audio-unavailable') {
      signal({ type: 'PERMISSION_PROBED', systemAvailability: { kind: 'unavailable', reason: 'platform' } })
    }
    fail({ ...failure, fault })
  }

  function onWatchdog({ kind, attempt, reason }: AudioteeWatchdogEvent): void {
    if (kind === 'silent') return
    const message = `system audio watchdog: ${kind}`
    const fault = reporter.report(new Error(message), {
      scope: 'pipeline:system-watchdog',
      level: kind === 'exhausted' ? 'error' : 'warning',
      fingerprint: ['watchdog', kind],
      context: { watchdogAttempt: attempt, ...(reason && { watchdogReason: reason }) },
    })
    if (kind === 'exhausted') fail({ ...toSystemAudioFailure(message), fault })
    if (kind !== 'restarting') return
    // The capture itself stays in place during a restart, but it has to deliver sound again before
    // it counts as healthy.
    isProven = false
    setHealthy(false)
  }

  function onFrame({ data, capturedAtMs }: SystemAudioFrame): void {
    // Checked before the recording gate, so sound heard during a pause still proves the source.
    // Once healthy, the bytes are no longer scanned.
    if (!isHealthy && data.some((byte) => byte !== 0)) {
      isProven = true
      setHealthy(true)
    }
    if (!options.isRecording()) return
    // Keeps only the end of the first frame after a resume, taking `capturedAtMs` as the frame's
    // end. At 16 kHz and 16 bits, a frame captured 40 ms after the resume keeps at most its last
    // 1280 bytes, and one captured before it keeps none. Rounding up to whole milliseconds never
    // splits a sample. Without a resume the count is infinite and the whole frame goes out.
    const wantedBytes = Math.ceil(capturedAtMs - (resumedAtMs ?? -Infinity)) * SAMPLES_PER_MS * BYTES_PER_SAMPLE
    resumedAtMs = null
    post({ type: 'pcm-s16', source, buffer: toExactBuffer(data.subarray(Math.max(0, data.length - wantedBytes))) })
  }

  return {
    stop,
    markResumed(): void {
      resumedAtMs = Date.now()
    },
    markStalled: () => setHealthy(false),
    /** Does nothing while a capture is running. */
    start(): void {
      if (stopCapture !== null) return
      post({ type: 'attach-source', source })
      stopCapture = createSystemAudioCapture(bridge, {
        onOpened() {
          signal({ type: 'SOURCE_OPENED', source })
          // A source proven earlier is healthy as soon as it opens; otherwise `onFrame` decides at
          // the first sound.
          setHealthy(isProven)
        },
        onFrame,
        onFailure,
        onWatchdog,
        onUnexpectedSampleRate: (sampleRate) => reporter.breadcrumb('system-frame-dropped', { sampleRate }),
      })
    },
  }
}
