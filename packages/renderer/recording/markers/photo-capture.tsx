import { useEffect, useRef, useState } from 'react'
import { MaterialSymbolIconExpandMore } from '#renderer/icons/audio-icons'
import { noticeOpenSettings } from '#renderer/messages/recording-notices'
import * as texts from '#renderer/messages/recording-panels'
import { uiCancel, uiRetry } from '#renderer/messages/ui'
import { getPermissionBridge, openPermissionPane } from '#renderer/permission/permission-client'
import { Button } from '#renderer/ui/button'
import { DialogClose, DialogFooter, DialogTitle } from '#renderer/ui/dialog'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { Spinner } from '#renderer/ui/spinner'
import { toastApi } from '#renderer/ui/toast-api'
import { cameraIdOf, useCameraStream } from './use-camera-stream'

const FAILURE_TEXTS = { denied: texts.cameraDenied, none: texts.cameraMissing, failed: texts.cameraFailed }

async function takePhoto(video: HTMLVideoElement): Promise<File> {
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight)
  canvas.getContext('2d')?.drawImage(video, 0, 0)
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
  return new File([blob], `photo-${Date.now()}.jpg`, { type: blob.type })
}

/** The content of the camera dialog. */
export function PhotoCapture({ onPhoto }: { onPhoto(file: File): void }) {
  const [cameraId, setCameraId] = useState<string | null>(null)
  const [restartKey, setRestartKey] = useState(0)
  const [canShoot, setCanShoot] = useState(false)
  const { state, stream, devices } = useCameraStream(cameraId, restartKey)
  const video = useRef<HTMLVideoElement>(null)
  const hasFailed = state !== 'starting' && state !== 'live'

  useEffect(() => {
    setCanShoot(false)
    if (video.current) video.current.srcObject = stream ?? null
  }, [stream])

  function shoot(): void {
    if (video.current === null) return
    setCanShoot(false)
    takePhoto(video.current).then(onPhoto, () => {
      setCanShoot(true)
      toastApi.error(texts.cameraFailed())
    })
  }

  function retry(): void {
    setCameraId(null)
    setRestartKey(restartKey + 1)
  }

  return (
    <>
      <DialogTitle>{texts.markerTakePhoto()}</DialogTitle>
      <div className="relative grid aspect-video place-items-center overflow-hidden rounded-lg bg-hud text-hud-foreground">
        <video
          ref={video}
          autoPlay
          muted
          playsInline
          className="absolute inset-0 size-full"
          onPlaying={() => setCanShoot(true)}
        />
        {state === 'starting' && <Spinner />}
        {hasFailed && (
          <p role="alert" className="relative max-w-80 text-center">
            {FAILURE_TEXTS[state]()}
          </p>
        )}
      </div>
      <DialogFooter>
        {devices.length > 1 && (
          <DropdownMenu>
            <DropdownMenuTrigger render={<Button variant="ghost" className="me-auto" />}>
              {texts.cameraTitle()}
              <MaterialSymbolIconExpandMore />
            </DropdownMenuTrigger>
            <DropdownMenuContent>
              <DropdownMenuRadioGroup value={cameraId ?? cameraIdOf(stream) ?? ''} onValueChange={setCameraId}>
                {devices.map(({ deviceId, label }) => (
                  <DropdownMenuRadioItem key={deviceId} value={deviceId} closeOnClick>
                    {label || texts.cameraTitle()}
                  </DropdownMenuRadioItem>
                ))}
              </DropdownMenuRadioGroup>
            </DropdownMenuContent>
          </DropdownMenu>
        )}
        <DialogClose render={<Button variant="secondary" />}>{uiCancel()}</DialogClose>
        {state === 'denied' && getPermissionBridge() && (
          <Button variant="secondary" onClick={() => void openPermissionPane('camera')}>
            {noticeOpenSettings()}
          </Button>
        )}
        <Button disabled={!hasFailed && !canShoot} onClick={hasFailed ? retry : shoot}>
          {hasFailed ? uiRetry() : texts.markerTakePhoto()}
        </Button>
      </DialogFooter>
    </>
  )
}
