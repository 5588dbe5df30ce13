import type { BrowserWindow } from 'electron'
import type { PushChannel, PushPayloads } from '#shared/ipc/contracts'

type Payload<Channel extends PushChannel> = PushPayloads[Channel] extends undefined ? [] : [PushPayloads[Channel]]

/** Sends a message to one window's page. A closed window misses it. */
export function sendToWindow<Channel extends PushChannel>(
  window: BrowserWindow,
  channel: Channel,
  ...payload: Payload<Channel>
): void {
  if (window.isDestroyed() || window.webContents.isDestroyed()) return
  try {
    window.webContents.send(channel, ...payload)
  } catch {
    // The page's process exited between the check and the send.
  }
}

export type Broadcast = <Channel extends PushChannel>(channel: Channel, ...payload: Payload<Channel>) => void

/** Creates a function that sends to every window, visible or hidden. */
export function createBroadcast(getAllWindows: () => readonly BrowserWindow[]): Broadcast {
  return (channel, ...payload) => {
    for (const window of getAllWindows()) sendToWindow(window, channel, ...payload)
  }
}
