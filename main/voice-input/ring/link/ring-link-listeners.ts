import { createDisposables, type Off } from '#shared/state/disposables'
import { resolveActiveGattBluetoothId } from './link-state'
import type { RingLinkKernel } from './ring-link-kernel'
import { armDeferredRefreshTimer, stopOnlineTimers } from './ring-link-polling'
import { scheduleFastReconnectAttempt } from './ring-link-reconnect'
import { interruptCapture } from './ring-link-teardown'

/** Every link hears the events of all rings, and forwards those of its own while it is online. */
export function bindWorkerPortListeners(kernel: RingLinkKernel): Off {
  const { port, options, clock, getState } = kernel
  const isOwnDevice = (deviceId: string) => resolveActiveGattBluetoothId(getState()) === deviceId
  const isOnlineDevice = (deviceId: string) => getState().phase.kind === 'online' && isOwnDevice(deviceId)

  function markStreamingFrame(): void {
    const quietWindowMs = kernel.timing.streamingQuietWindowMs
    kernel.dispatch({ type: 'MARK_STREAMING_FRAME', nowMs: clock.nowMs(), quietWindowMs })
    armDeferredRefreshTimer(kernel)
  }

  return createDisposables(
    port.on('stateChange', (deviceId, state) => {
      if (state === 'disconnected' && isOwnDevice(deviceId)) handleDrop(kernel)
    }),
    port.on('key', (deviceId, keyCode, raw) => {
      if (!isOnlineDevice(deviceId)) return
      markStreamingFrame()
      options.onClientKey?.(getState().id, keyCode, raw)
    }),
    port.on('audio', (deviceId, pcm, channels) => {
      if (!isOnlineDevice(deviceId)) return
      markStreamingFrame()
      options.onClientAudio?.(getState().id, pcm, channels)
    }),
    port.on('audioDiscontinuity', (deviceId, notice) => {
      if (!isOnlineDevice(deviceId)) return
      kernel.dispatch({ type: 'RECORD_AUDIO_DISCONTINUITY', nowMs: clock.nowMs() })
      options.onClientAudioDiscontinuity?.(getState().id, notice)
    }),
    port.on('response', (deviceId, parsed) => {
      if (isOnlineDevice(deviceId)) options.onClientResponse?.(getState().id, parsed)
    }),
    port.on('deviceError', (deviceId, error) => {
      if (isOwnDevice(deviceId)) options.onClientError?.(getState().id, error)
    }),
  ).dispose
}

/** In every other phase, the flow that is running deals with the drop. */
function handleDrop(kernel: RingLinkKernel): void {
  const { phase } = kernel.getState()
  if (phase.kind === 'renaming') kernel.dispatch({ type: 'RENAME_OBSERVED_DISCONNECT', opId: phase.opId })
  if (phase.kind === 'updating_firmware') kernel.dispatch({ type: 'DFU_OBSERVED_DISCONNECT', opId: phase.opId })
  if (phase.kind !== 'online') return
  stopOnlineTimers(kernel)
  interruptCapture(kernel)
  kernel.recordBreadcrumb('ring_disconnected')
  scheduleFastReconnectAttempt(kernel)
}
