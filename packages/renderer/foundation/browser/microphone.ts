import type { PermissionReading } from '#shared/permission-domain/readings'
import { getPlatform } from '../platform/platform'

export interface PlatformInfo {
  readonly isDesktop: boolean
  readonly isMac: boolean
}

export function readPlatformInfo(): PlatformInfo {
  const { target, os } = getPlatform().env
  return { isDesktop: target === 'desktop', isMac: os === 'mac' }
}

/** Whether access to the microphone is something that the user grants here. */
export function supportsMicrophoneFlow({ isDesktop, isMac }: PlatformInfo): boolean {
  return !isDesktop || isMac
}

/** `confirmed` says whether the reading may be relied on. */
export function needsMicrophoneGate(platform: PlatformInfo, confirmed: boolean, reading: PermissionReading): boolean {
  return supportsMicrophoneFlow(platform) && (!confirmed || reading !== 'granted')
}

export type MicrophoneGate =
  { readonly kind: 'open' } | { readonly kind: 'blocked'; readonly reason: 'browser-guidance' | 'permission-setup' }

/** What blocks a recording: advice on the browser first, then the permission. */
export function resolveMicrophoneGate(visible: { guidanceVisible: boolean; accessVisible: boolean }): MicrophoneGate {
  if (visible.guidanceVisible) return { kind: 'blocked', reason: 'browser-guidance' }
  if (visible.accessVisible) return { kind: 'blocked', reason: 'permission-setup' }
  return { kind: 'open' }
}

type MediaSource = Partial<Pick<MediaDevices, 'getUserMedia' | 'enumerateDevices'>>

export interface MicrophoneProbe {
  readonly granted: boolean
  readonly status: 'granted' | 'denied' | 'unknown'
}

const REFUSALS = ['NotAllowedError', 'SecurityError']

/** Opens the microphone for a moment, which makes the system ask for permission if it never did. */
export async function probeMicrophoneAccess(media: MediaSource = navigator.mediaDevices): Promise<MicrophoneProbe> {
  if (media?.getUserMedia === undefined) return { granted: false, status: 'unknown' }
  try {
    const stream = await media.getUserMedia({ audio: true })
    for (const track of stream.getTracks()) track.stop()
    return { granted: true, status: 'granted' }
  } catch (error) {
    const isRefused = error instanceof Error && REFUSALS.includes(error.name)
    return { granted: false, status: isRefused ? 'denied' : 'unknown' }
  }
}

export interface AudioInputDevice {
  readonly deviceId: string
  /** Empty until the user has granted access to the microphone. */
  readonly label: string
  readonly groupId?: string
}

export async function listAudioInputDevices(media: MediaSource = navigator.mediaDevices): Promise<AudioInputDevice[]> {
  const devices = (await media?.enumerateDevices?.()) ?? []
  return devices
    .filter(({ kind }) => kind === 'audioinput')
    .map(({ deviceId, label, groupId }) => ({ deviceId, label, ...(groupId !== '' && { groupId }) }))
}
