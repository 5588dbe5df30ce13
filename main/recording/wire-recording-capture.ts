import { powerMonitor, powerSaveBlocker } from 'electron'
import { createPowerLifecycleRecorder } from '#main/diagnostics/power-recorder'
import { sendToWindow } from '#main/ipc/push'
import type { Core } from '#main/lib/core'
import { isSystemAudioSupported } from '#main/permission/readings'
import type { Windows } from '#main/windows/wire-windows'
import { platformChannels } from '#shared/ipc/channels'
import type { SystemAudioAvailability } from '#shared/ipc/recording-capture'
import { createAudioteeSource, type SystemAudioHost } from './audiotee-source'
import { registerRecordingCaptureIpcHandlers } from './capture-ipc-handlers'
import { createRecordingSleepGuard } from './sleep-guard'
import { createSystemAudioGrant } from './system-audio-grant'
import { startCaptureProcess } from './system-audio-process'

const SYSTEM_AUDIO_BINARY = 'macos-system-audio'

function probeSystemAudioAvailability({ platform, helpers }: Core): SystemAudioAvailability {
  const { os, osVersion } = platform
  if (os !== 'mac' || !helpers.isOffered(SYSTEM_AUDIO_BINARY)) return { kind: 'unavailable', reason: 'platform' }
  return isSystemAudioSupported(osVersion) ? { kind: 'available' } : { kind: 'unavailable', reason: 'os-version' }
}

export interface RecordingCaptureOptions {
  readonly windows: Windows
  /** Called when sound has proved the permission. */
  onSignal(): void
}

export type RecordingCapture = ReturnType<typeof wireRecordingCapture>

/** System audio, the sleep guard and their channels. */
export function wireRecordingCapture(core: Core, { windows, onSignal }: RecordingCaptureOptions) {
  const { broadcast, log, reporter, helpers } = core
  const { recordingCapture: channels, system } = platformChannels
  const availability = probeSystemAudioAvailability(core)
  const host: SystemAudioHost = {
    availability,
    reporter,
    startCapture: (listener) =>
      startCaptureProcess(helpers.resolveDarwinHelperBinaryPath(SYSTEM_AUDIO_BINARY), listener),
  }
  const audioteeSource = createAudioteeSource(host, {
    onFrame: (frame) => broadcast(channels.frame, frame),
    onFailure: (failure) => broadcast(channels.failure, failure),
    onWatchdog(event) {
      for (const window of windows.manager.getAll()) sendToWindow(window, channels.watchdog, event)
    },
    onSignal,
  })

  function stopAndFlush(): void {
    audioteeSource.stop()
    broadcast(channels.flush)
  }

  const powerRecorder = createPowerLifecycleRecorder()
  const { setPreventSleep } = createRecordingSleepGuard({
    blocker: powerSaveBlocker,
    power: powerMonitor,
    onSuspend(reason) {
      log.info('desktop', 'System suspending capture', { reason })
      stopAndFlush()
    },
    broadcastSuspended(event) {
      powerRecorder.recordSuspended(event)
      broadcast(system.suspended, event)
    },
    broadcastResumed(event) {
      powerRecorder.recordResumed(event)
      log.info('desktop', 'System resumed', { ...event })
      broadcast(system.resumed, event)
    },
  })
  registerRecordingCaptureIpcHandlers(core, { audioteeSource, availability, setPreventSleep })
  core.onQuit({ finalize() {}, onQuitting: stopAndFlush })

  return {
    isCapturing: audioteeSource.isActive,
    getPowerLifecycle: powerRecorder.getSnapshot,
    requestSystemAudio: createSystemAudioGrant(host, { isCapturing: audioteeSource.isActive, noteSignal: onSignal }),
  }
}
