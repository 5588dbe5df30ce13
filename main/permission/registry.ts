import { DEFERRED_VERDICT, type PermissionVerdict } from '#shared/permission-domain/grant'
import {
  isRefusal,
  type PermissionReading,
  readingFromAxTrusted,
  readingFromHelperValue,
  readingFromMediaAccessStatus,
} from '#shared/permission-domain/readings'
import type { PermissionKey } from '#shared/permission-domain/registry'

/** The native helper programs that hold permissions of their own, as voice input names them. */
export type VoiceInputHelperName = 'fn-listener' | 'text-interaction' | 'ring-ble-worker'

type MediaDevice = 'microphone' | 'camera'

export interface PermissionReadPorts {
  getMediaStatus(device: MediaDevice): string
  isAccessibilityTrusted(): boolean
  isSystemAudioSupported(): boolean
  isRingEnabled(): boolean
  /** Called when a new process sees a grant that this one does not see yet. */
  noteStaleAccessibility(): void
}

export interface PermissionRequestPorts {
  /** May show the system prompt; resolves to its answer. */
  askForMedia(device: MediaDevice): Promise<boolean>
  /** Shows the system prompt when the application is not trusted, and returns whether it is. */
  promptForAccessibility(): boolean
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  requestSystemAudio(): Promise<PermissionVerdict>
}

/** How one permission is read from macOS and asked of it. */
export interface PermissionAdapter {
  /** `readCell` gives the native helper's value for the key, or null when the helper has no usable answer. */
  read(ports: PermissionReadPorts, readCell: () => string | null): PermissionReading
  request(ports: PermissionRequestPorts): Promise<PermissionVerdict>
  readonly settingsAnchor: string
  /** The kind of media that a page asks for when it needs this permission. */
  readonly mediaRequestType?: 'audio' | 'video'
  /** Which helpers see the grant only in a new process. */
  restartOnGrant(previous: PermissionReading): readonly VoiceInputHelperName[]
  /** Whether the key's value comes from the native helper. */
  readonly nativeReading: boolean
}

function createMediaAdapter(
  device: MediaDevice,
  fixed: Pick<PermissionAdapter, 'settingsAnchor' | 'mediaRequestType'>,
): PermissionAdapter {
  return {
    ...fixed,
    read: ({ getMediaStatus }) => readingFromMediaAccessStatus(getMediaStatus(device)),
    request: async ({ askForMedia }) => ({ kind: 'settled', granted: await askForMedia(device) }),
    restartOnGrant: () => [],
    nativeReading: false,
  }
}

const accessibility: PermissionAdapter = {
  read({ isAccessibilityTrusted, noteStaleAccessibility }, readCell) {
    if (isAccessibilityTrusted()) return readingFromAxTrusted(true)
    const cell = readCell()
    if (cell === null) return readingFromAxTrusted(false)
    const reading = readingFromHelperValue(cell)
    if (reading === 'granted') noteStaleAccessibility()
    return reading
  },
  request: async ({ promptForAccessibility }) =>
    promptForAccessibility() ? { kind: 'settled', granted: true } : DEFERRED_VERDICT,
  settingsAnchor: 'Privacy_Accessibility',
  restartOnGrant: () => ['fn-listener', 'text-interaction'],
  nativeReading: true,
}

const systemAudio: PermissionAdapter = {
  read: ({ isSystemAudioSupported }) => (isSystemAudioSupported() ? 'unreadable' : 'unsupported'),
  request: ({ requestSystemAudio }) => requestSystemAudio(),
  settingsAnchor: 'Privacy_AudioCapture',
  restartOnGrant: () => [],
  nativeReading: false,
}

const bluetooth: PermissionAdapter = {
  read: ({ isRingEnabled }, readCell) =>
    isRingEnabled() ? readingFromHelperValue(readCell() ?? 'unreadable') : 'unsupported',
  async request({ restartHelpers }) {
    // The ring's worker asks the system by itself when it starts.
    restartHelpers(['ring-ble-worker'])
    return DEFERRED_VERDICT
  },
  settingsAnchor: 'Privacy_Bluetooth',
  restartOnGrant: (previous) => (isRefusal(previous) ? ['ring-ble-worker'] : []),
  nativeReading: true,
}

export const PERMISSION_ADAPTERS: Readonly<Record<PermissionKey, PermissionAdapter>> = {
  microphone: createMediaAdapter('microphone', { settingsAnchor: 'Privacy_Microphone', mediaRequestType: 'audio' }),
  accessibility,
  systemAudio,
  bluetooth,
  camera: createMediaAdapter('camera', { settingsAnchor: 'Privacy_Camera', mediaRequestType: 'video' }),
}
