import { useRouter } from '@tanstack/react-router'
import { useRef } from 'react'
import { shouldOfferAppDownload } from '#renderer/foundation/browser/app-download'
import { readPlatformInfo, supportsMicrophoneFlow } from '#renderer/foundation/browser/microphone'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { getPermissionSource, readMicrophoneReading } from '#renderer/permission/permission-client'
import {
  announceRecordingStartRequest,
  isRecordingRoutePath,
  RECORDING_ROUTE_PATH,
  startRecordingRequest,
} from '#renderer/recording/start-request'

interface StartRecordingOptions {
  disabled?: boolean
  /** Runs at once, before the permission has been read. */
  onEntry?(): void
}

/** Starts a recording and shows it. Without the microphone permission it hands the start to the access gate. */
export function useStartRecordingCommand({ disabled = false, onEntry }: StartRecordingOptions = {}): () => void {
  const router = useRouter()
  const isReading = useRef(false)

  function start(): void {
    try {
      // Where another application is recommended, the recording page says so.
      if (!shouldOfferAppDownload()) startRecordingRequest()
    } catch (error) {
      reportRendererError(error, 'recording', { scope: 'permission-entry:start-command' })
    }
    if (!isRecordingRoutePath(router.state.location.pathname)) void router.navigate({ href: RECORDING_ROUTE_PATH })
  }

  async function startIfPermitted(): Promise<void> {
    isReading.current = true
    const reading = await readMicrophoneReading().catch(() => 'unreadable')
    isReading.current = false
    if (reading === 'granted' || shouldOfferAppDownload()) start()
    else announceRecordingStartRequest()
  }

  return () => {
    if (disabled || isReading.current) return
    if (supportsMicrophoneFlow(readPlatformInfo()) && getPermissionSource() !== undefined) void startIfPermitted()
    else start()
    onEntry?.()
  }
}
