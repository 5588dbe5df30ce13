import { listAudioInputDevices, probeMicrophoneAccess } from '#renderer/foundation/browser/microphone'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import type { PermissionReading } from '#shared/permission-domain/readings'
import { claimedSnapshot, type PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { createListeners } from '#shared/state/listeners'

export type PermissionSource = DesktopBridge['permission']

const READINGS: Readonly<Record<PermissionState, PermissionReading>> = {
  granted: 'granted',
  denied: 'denied',
  prompt: 'not-determined',
}

/** A browser knows of one permission that the application needs: the microphone's. It has no settings to open. */
export function createBrowserPermissions(): PermissionSource {
  const listeners = createListeners<[PermissionSnapshot]>()
  /** Absent in a browser that does not answer for the microphone. */
  let status: PermissionStatus | undefined
  let wasAllowed = false

  async function readMicrophone(): Promise<PermissionReading> {
    if (status === undefined) {
      status = await navigator.permissions?.query({ name: 'microphone' }).catch(() => undefined)
      status?.addEventListener('change', () => void publish())
    }
    // Firefox and Safari can allow it without remembering that, and then still say "prompt".
    if (status !== undefined) return wasAllowed && status.state === 'prompt' ? 'granted' : READINGS[status.state]
    // Devices have names only where the microphone is allowed.
    const devices = await listAudioInputDevices().catch(() => [])
    return devices.some(({ label }) => label !== '') ? 'granted' : 'unreadable'
  }

  async function readSnapshot() {
    return { success: true, data: claimedSnapshot({ microphone: await readMicrophone() }) } as const
  }

  async function publish() {
    const reply = await readSnapshot()
    listeners.emit(reply.data)
    return reply
  }

  return {
    getSnapshot: readSnapshot,
    async grant(key) {
      if (key === 'microphone') wasAllowed = (await probeMicrophoneAccess()).granted
      return publish()
    },
    async recheck() {
      await publish()
      return { success: true, data: undefined }
    },
    openPane: async () => ({ success: true, data: undefined }),
    onChanged: listeners.add,
  }
}
