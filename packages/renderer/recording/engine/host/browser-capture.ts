import { getPlatform } from '#renderer/foundation/platform/platform'
import type { IpcReply } from '#shared/ipc/reply'
import type { CaptureBridge } from '../pipeline-client/system-audio-capture'

async function succeed(): Promise<IpcReply<void>>
async function succeed<Data>(data: Data): Promise<IpcReply<Data>>
async function succeed(data?: unknown): Promise<IpcReply<unknown>> {
  return { success: true, data }
}

const never = () => () => {}

/** The core's capture services where there is no core: a browser records the microphone alone. */
export const browserCapture: CaptureBridge = {
  readCaptureTime: () => succeed(null),
  getAudioInputDeviceMetadata: () => succeed(null),
  isLaptopLidClosed: () => succeed(null),
  probeAvailability: () => succeed({ kind: 'unavailable', reason: 'platform' }),
  start: () => succeed(),
  stop: () => succeed(),
  reportActive: () => succeed(),
  async setPreventSleep(on) {
    getPlatform().system.setPreventSleep?.(on === true)
    return succeed()
  },
  onFrame: never,
  onFailure: never,
  onWatchdog: never,
  onFlush: never,
}
