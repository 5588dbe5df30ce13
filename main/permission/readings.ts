import type { SystemPreferences } from 'electron'
import type { HostPlatform } from '#main/lib/host-platform'
import { DEFERRED_VERDICT, type PermissionVerdict } from '#shared/permission-domain/grant'
import type { PermissionReading } from '#shared/permission-domain/readings'
import { byPermissionKey, type PermissionKey } from '#shared/permission-domain/registry'
import type { NativeCells, NativeFailure, NativeReading } from './native-reading'
import {
  PERMISSION_ADAPTERS,
  type PermissionReadPorts,
  type PermissionRequestPorts,
  type VoiceInputHelperName,
} from './registry'

export interface PermissionOsOptions {
  readonly platform: Pick<HostPlatform, 'os' | 'osVersion'>
  readonly systemPreferences: Pick<
    SystemPreferences,
    'getMediaAccessStatus' | 'askForMediaAccess' | 'isTrustedAccessibilityClient'
  >
  runNativeRead(): Promise<NativeReading>
  onNativeFailure(reason: NativeFailure): void
  noteStaleAccessibility(): void
  isRingEnabled(): boolean
  /** Whether the program is there for which this permission would be given. */
  hasUse(key: PermissionKey): boolean
  restartHelpers(names: readonly VoiceInputHelperName[]): void
  requestSystemAudio(): Promise<PermissionVerdict>
}

/** Reads and asks for permissions. Where the system is not macOS there are none, and no request is ever refused. */
export interface PermissionOs {
  /** Where only the native helper can tell, this is what it saw last. */
  read(key: PermissionKey): PermissionReading
  /** Asks the native helper, if it is needed. */
  readAll(): Promise<Record<PermissionKey, PermissionReading>>
  request(key: PermissionKey): Promise<PermissionVerdict>
}

const MIN_SYSTEM_AUDIO_VERSION = [14, 2, 0]

export function isSystemAudioSupported(osVersion: string): boolean {
  const parts = osVersion.split('.').map(Number).filter(Number.isFinite)
  for (const [index, minimum] of MIN_SYSTEM_AUDIO_VERSION.entries()) {
    const part = parts[index] ?? 0
    if (part !== minimum) return part > minimum
  }
  return true
}

export function createPermissionOs(options: PermissionOsOptions): PermissionOs {
  const { platform, systemPreferences, runNativeRead, onNativeFailure } = options
  const isMac = platform.os === 'mac'
  let last: { readonly run: number; readonly cells: NativeCells } = { run: 0, cells: {} }
  let runs = 0
  let isHelperNeeded = false

  const readPorts: PermissionReadPorts = {
    getMediaStatus: (device) => systemPreferences.getMediaAccessStatus(device),
    isAccessibilityTrusted: () => systemPreferences.isTrustedAccessibilityClient(false),
    isSystemAudioSupported: () => isSystemAudioSupported(platform.osVersion),
    isRingEnabled: options.isRingEnabled,
    noteStaleAccessibility: options.noteStaleAccessibility,
  }
  const requestPorts: PermissionRequestPorts = {
    askForMedia: (device) => systemPreferences.askForMediaAccess(device),
    promptForAccessibility: () => systemPreferences.isTrustedAccessibilityClient(true),
    restartHelpers: options.restartHelpers,
    requestSystemAudio: options.requestSystemAudio,
  }

  function read(key: PermissionKey): PermissionReading {
    if (!isMac || !options.hasUse(key)) return 'unsupported'
    return PERMISSION_ADAPTERS[key].read(readPorts, () => {
      isHelperNeeded = true
      return last.cells[key] ?? null
    })
  }

  return {
    read,
    async readAll() {
      isHelperNeeded = false
      const readings = byPermissionKey(read)
      if (!isHelperNeeded) return readings
      runs += 1
      const run = runs
      const reading = await runNativeRead()
      // One failed run says nothing about the permissions: what the helper saw last still holds.
      if ('failure' in reading) onNativeFailure(reading.failure)
      // A later run may have been faster.
      else if (run > last.run) last = { run, cells: reading.cells }
      return byPermissionKey(read)
    },
    request: async (key) => (isMac ? PERMISSION_ADAPTERS[key].request(requestPorts) : DEFERRED_VERDICT),
  }
}
