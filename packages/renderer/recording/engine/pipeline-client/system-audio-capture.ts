import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { AudioteeWatchdogEvent, SystemAudioFrame } from '#shared/ipc/recording-capture'
import { PCM_SAMPLE_RATE } from '#shared/recording-domain/storage/pcm-geometry'
import { createDisposables, type Off } from '#shared/state/disposables'
import { errorMessageOf, type RecordingFailure } from '../recording-failure'

export type CaptureBridge = Omit<DesktopBridge['recordingCapture'], 'relaunch'>

export interface SystemAudioListeners {
  onOpened(): void
  /** 16-bit mono samples at 16 kHz. */
  onFrame(frame: SystemAudioFrame): void
  onFailure(failure: RecordingFailure): void
  onWatchdog(event: AudioteeWatchdogEvent): void
  /** Called for the first such frame only. All of them are dropped. */
  onUnexpectedSampleRate(sampleRate: number): void
}

export function toSystemAudioFailure(message: string, isUnavailable = false): RecordingFailure {
  const origin = 'capture:system'
  if (isUnavailable) return { code: 'system-audio-unavailable', origin, retryable: false, message }
  // The core words every refusal by the system this way.
  const isDenied = message.includes('permission is required')
  return { code: isDenied ? 'system-audio-permission-denied' : 'capture-failed', origin, retryable: !isDenied, message }
}

/** Starts the core's system-audio source and listens to it. Returns the function that stops both. */
export function createSystemAudioCapture(bridge: CaptureBridge, listeners: SystemAudioListeners): Off {
  let state: 'starting' | 'started' | 'stopped' = 'starting'
  let hasDroppedFrame = false

  const owned = createDisposables(
    () => {
      state = 'stopped'
      // The core also stops the source by itself when this page goes away.
      bridge.stop().catch(() => {})
    },
    bridge.onFrame((frame) => {
      const { sampleRate } = frame
      if (state !== 'started') return
      if (sampleRate === PCM_SAMPLE_RATE) listeners.onFrame(frame)
      else if (!hasDroppedFrame) listeners.onUnexpectedSampleRate(sampleRate)
      hasDroppedFrame ||= sampleRate !== PCM_SAMPLE_RATE
    }),
    bridge.onFailure(({ code, message }) =>
      listeners.onFailure(toSystemAudioFailure(message, code === 'system-audio-unavailable')),
    ),
    bridge.onWatchdog(listeners.onWatchdog),
  )

  function settleStart(failure: unknown): void {
    if (state === 'stopped') return
    state = 'started'
    if (failure === null) listeners.onOpened()
    else listeners.onFailure(toSystemAudioFailure(errorMessageOf(failure)))
  }

  bridge.start('recording').then((reply) => settleStart(reply.success ? null : reply.error), settleStart)
  return owned.dispose
}
