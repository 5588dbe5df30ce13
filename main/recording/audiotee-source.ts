/*
 * Runs one system-audio capture and hands its chunks on as frames. A serial queue carries out
 * starts and stops, while a version number lets late results and callbacks of an ended capture be
 * recognised and dropped. One timer serves both the stall watch and the back-off before a restart.
 * Restart counts and silence belong to a run, which lasts across restarts until a stop.
 */
import type { DesktopReporter } from '#main/lib/reporter'
import type {
  AudioteeWatchdogEvent,
  SystemAudioAvailability,
  SystemAudioFailure,
  SystemAudioFrame,
} from '#shared/ipc/recording-capture'
import { OLD_SYSTEM_MESSAGE, toSystemAudioCaptureErrorMessage } from './system-audio-error'
import { BYTES_PER_MS, hasSignal, type RunningCapture, SAMPLE_RATE, type StartCapture } from './system-audio-process'

const NO_BLOCK_MS = 5000
/**
 * Indexed by the restarts already made, so the first waits 1 s, the second 5 s and the third 15 s.
 * The length of the list also sets the limit.
 */
const BACKOFF_MS = [1000, 5000, 15_000]
const MAX_RESTARTS = BACKOFF_MS.length
const SILENCE_NOTICE_MS = 60_000

export type CaptureMode = 'recording' | 'selfcheck'

export interface SystemAudioHost {
  readonly availability: SystemAudioAvailability
  readonly startCapture: StartCapture
  readonly reporter: Pick<DesktopReporter, 'reportDesktopError' | 'addDesktopBreadcrumb'>
}

interface SourceCallbacks {
  onFrame(frame: SystemAudioFrame): void
  onFailure(failure: SystemAudioFailure): void
  onWatchdog(event: AudioteeWatchdogEvent): void
  /** Called once, for the first sound ever heard. It is the only proof of the permission. */
  onSignal(): void
}

export type AudioteeSource = ReturnType<typeof createAudioteeSource>

/**
 * Never rejects because of a failed stop, so callers can go on to the next step. Null means there
 * was nothing to stop.
 */
export async function stopQuietly(capture: RunningCapture | null, { reporter }: SystemAudioHost): Promise<void> {
  try {
    await capture?.stop()
  } catch (error) {
    const data = { name: error instanceof Error ? error.name : 'unknown' }
    reporter.addDesktopBreadcrumb({
      category: 'recording.capture',
      message: 'audiotee stop failed',
      level: 'warning',
      data,
    })
  }
}

/**
 * A function and not a constant, since the fields are changed in place and each run needs its own
 * object.
 */
const freshRun = () => ({ restarts: 0, awaitsRecovery: false, silentMs: 0, hasNotedSilence: false })

/** One system-audio capture at a time, restarted when it stalls or ends. */
export function createAudioteeSource(host: SystemAudioHost, callbacks: SourceCallbacks) {
  let queue = Promise.resolve()
  /** Raised by each stop and restart, which makes everything older harmless. */
  let version = 0
  let active: RunningCapture | null = null
  // Only describes the capture in error reports; it doesn't change how audio is captured.
  let mode: CaptureMode = 'recording'
  let run = freshRun()
  // Kept outside the run, so a stop and a new start don't announce the first sound again.
  let hasSignalled = false
  /** Waits for a stall while capturing, and for the back-off in between. */
  let timer: NodeJS.Timeout | undefined

  function setTimer(action: () => void, ms: number): void {
    // Setting either wait cancels the other, so a stall and a back-off can't be pending together.
    clearTimeout(timer)
    timer = setTimeout(action, ms)
  }

  const watchForStall = () => setTimer(() => restart('no-block'), NO_BLOCK_MS)

  function enqueue(operation: () => Promise<void>): void {
    // The catch keeps the chain resolved; without it one rejected operation would block all later
    // starts and stops.
    queue = queue
      .then(operation)
      .catch((error) => host.reporter.reportDesktopError(error, { kind: 'recording-capture' }))
  }

  function endCapture(): void {
    // Raised at once and not within the queue, so a start still waiting or in progress is outdated
    // as soon as this returns.
    version += 1
    clearTimeout(timer)
    const ended = active
    active = null
    // Queued ahead of any later start, so the old capture has been told to stop before a new one
    // is requested.
    enqueue(() => stopQuietly(ended, host))
  }

  function restart(reason: 'no-block' | 'exit'): void {
    endCapture()
    // After three restarts the index is 3, which gives undefined, and the source gives up. The
    // count is not lowered by a recovery, only by a stop.
    const backoffMs = BACKOFF_MS[run.restarts]
    run.restarts += 1
    if (backoffMs === undefined) {
      callbacks.onWatchdog({ kind: 'exhausted', attempt: MAX_RESTARTS, reason })
      return
    }
    run.awaitsRecovery = true
    callbacks.onWatchdog({ kind: 'restarting', attempt: run.restarts, reason })
    setTimer(() => enqueueStart(failRespawn), backoffMs)
  }

  // Sound resets the silent time but not the notice, so a run reports silence at most once, even
  // after sound has returned.
  function observe(chunk: Uint8Array): void {
    if (hasSignal(chunk)) {
      run.silentMs = 0
      if (!hasSignalled) callbacks.onSignal()
      hasSignalled = true
    } else if (!run.hasNotedSilence) {
      run.silentMs += chunk.length / BYTES_PER_MS
      run.hasNotedSilence = run.silentMs >= SILENCE_NOTICE_MS
      if (run.hasNotedSilence) callbacks.onWatchdog({ kind: 'silent', attempt: 0 })
    }
  }

  function deliver(data: Uint8Array): void {
    // Each chunk, silent or not, pushes the stall deadline another 5 s ahead. A stall means no
    // data, not quiet data.
    watchForStall()
    observe(data)
    // Recovery is reported at the first chunk and not when the process starts, since a capture may
    // start and deliver nothing.
    if (run.awaitsRecovery) callbacks.onWatchdog({ kind: 'recovered', attempt: run.restarts })
    run.awaitsRecovery = false
    callbacks.onFrame({ data, sampleRate: SAMPLE_RATE, capturedAtMs: Date.now() })
  }

  function failRespawn(error: unknown): void {
    host.reporter.reportDesktopError(error, {
      kind: 'recording-capture',
      key: ['respawn'],
      tags: { recording_capture_step: 'respawn' },
      extra: { restarts: run.restarts, mode },
    })
    // A failed respawn uses up an attempt like a stall does, so repeated failures end in
    // 'exhausted' too.
    restart('exit')
  }

  // A first start that fails is told to the page and not retried, unlike a respawn.
  function failFirstStart(error: unknown): void {
    callbacks.onFailure({ code: 'system-audio-failed', message: toSystemAudioCaptureErrorMessage(error) })
  }

  function enqueueStart(fail: (error: unknown) => void): void {
    // Taken when the start is requested, not when it runs, so a stop made in between cancels it.
    const noted = version
    const isCurrent = () => noted === version
    enqueue(async () => {
      // A second start while a capture is active does nothing.
      if (!isCurrent() || active !== null) return
      if (host.availability.kind === 'unavailable') {
        const isOld = host.availability.reason === 'os-version'
        const message = isOld ? OLD_SYSTEM_MESSAGE : 'System audio capture is only available on macOS.'
        return callbacks.onFailure({ code: 'system-audio-unavailable', message })
      }
      try {
        const capture = await host.startCapture({
          // The check is made for every chunk, because an ended capture may still deliver some
          // until its stop has finished.
          onChunk: (chunk) => isCurrent() && deliver(chunk),
          onError: () => isCurrent() && restart('exit'),
        })
        // A stop or an early exit during the wait has outdated this capture. It was never stored
        // in active, so it must be ended here or it would keep running.
        if (!isCurrent()) return await stopQuietly(capture, host)
        active = capture
        watchForStall()
      } catch (error) {
        if (isCurrent()) fail(error)
      }
    })
  }

  return {
    start(wanted: CaptureMode = 'recording'): void {
      mode = wanted
      enqueueStart(failFirstStart)
    },
    stop(): void {
      // endCapture comes first to cancel a pending back-off; the fresh run then gives the next
      // start its full three restarts.
      endCapture()
      run = freshRun()
      mode = 'recording'
    },
    isActive: () => active !== null,
  }
}
