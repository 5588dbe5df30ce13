import { useEffect, useState } from 'react'
import { detectMobilePlatform } from '#renderer/foundation/env/mobile-platform'
import { categorizeAudioDeviceLabel } from '#shared/diagnostic-feedback/audio-device-category'
import { errorNameOf } from '../engine/recording-failure'

type CameraFailure = 'denied' | 'none' | 'failed'

type Camera =
  | { readonly state: 'starting' | CameraFailure; readonly stream?: undefined }
  | { readonly state: 'live'; readonly stream: MediaStream }

const FAILURES: Readonly<Record<string, CameraFailure>> = {
  NotAllowedError: 'denied',
  SecurityError: 'denied',
  NotFoundError: 'none',
  OverconstrainedError: 'none',
}

async function listCameras(): Promise<MediaDeviceInfo[]> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  return devices.filter(({ kind, deviceId }) => kind === 'videoinput' && deviceId !== '')
}

/** A phone nearby or a virtual camera is used only when the user asks for it. On a phone the browser chooses. */
function preferredIdOf(cameras: readonly MediaDeviceInfo[]): string | undefined {
  if (detectMobilePlatform().isMobile) return undefined
  return cameras.find(({ label }) => !['phone', 'virtual'].includes(categorizeAudioDeviceLabel(label)))?.deviceId
}

function openCamera(id: string | undefined): Promise<MediaStream> {
  // The camera on the back of a phone, which sees what the user sees.
  const camera = id === undefined ? { facingMode: 'environment' } : { deviceId: { exact: id } }
  const video = { width: { ideal: 1920 }, ...camera }
  return navigator.mediaDevices.getUserMedia({ audio: false, video })
}

function stopStream(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

export const cameraIdOf = (stream: MediaStream | undefined) => stream?.getVideoTracks()[0]?.getSettings().deviceId

/** The camera is on for as long as the caller is mounted. A null id chooses automatically. */
export function useCameraStream(cameraId: string | null, restartKey: number) {
  const [camera, setCamera] = useState<Camera>({ state: 'starting' })
  const [devices, setDevices] = useState<readonly MediaDeviceInfo[]>([])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key tries again
  useEffect(() => {
    let isCancelled = false
    let stream: MediaStream | undefined
    async function start(): Promise<void> {
      stream = await openCamera(cameraId ?? preferredIdOf(await listCameras()))
      // The labels are known only once a camera has been open.
      const cameras = await listCameras()
      const wantedId = cameraId ?? preferredIdOf(cameras)
      if (!isCancelled && wantedId !== undefined && wantedId !== cameraIdOf(stream)) {
        stopStream(stream)
        stream = await openCamera(wantedId)
      }
      if (isCancelled) return stopStream(stream)
      stream.getVideoTracks()[0]?.addEventListener('ended', () => isCancelled || setCamera({ state: 'none' }))
      setDevices(cameras)
      setCamera({ state: 'live', stream })
    }
    setCamera({ state: 'starting' })
    start().catch((error: unknown) => {
      stopStream(stream)
      if (!isCancelled) setCamera({ state: FAILURES[errorNameOf(error)] ?? 'failed' })
    })
    return () => {
      isCancelled = true
      stopStream(stream)
    }
  }, [cameraId, restartKey])

  return { ...camera, devices }
}
