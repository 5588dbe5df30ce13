import type { BrowserWindow } from 'electron'
import type { PushChannel, PushPayloads } from '#shared/ipc/contracts'

type Payload<Channel extends PushChannel> = PushPayloads[Channel] extends undefined ? [] : [PushPayloads[Channel]]

/** Tells one window's page something. A window that is gone, or goes meanwhile, misses it. */
export function sendToWindow<Channel extends PushChannel>(
  window: BrowserWindow,
  channel: Channel,
  ...payload: Payload<Channel>
): void {
  if (window.isDestroyed() || window.webContents.isDestroyed()) return
  try {
    window.webContents.send(channel, ...payload)
  } catch {
    // The page's process ended between the check and the message: nobody is left to hear it.
  }
}

export type Broadcast = <Channel extends PushChannel>(channel: Channel, ...payload: Payload<Channel>) => void

/** Makes the function that tells every window, visible or hidden. */
export function createBroadcast(getAllWindows: () => readonly BrowserWindow[]): Broadcast {
  return (channel, ...payload) => {
    for (const window of getAllWindows()) sendToWindow(window, channel, ...payload)
  }
}
