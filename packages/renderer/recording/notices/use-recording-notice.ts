import { onlineManager } from '@tanstack/react-query'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { getAppDownloadPrompt, getAppDownloadUrl } from '#renderer/foundation/browser/app-download'
import { readPlatformInfo } from '#renderer/foundation/browser/microphone'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { isOnline } from '#renderer/foundation/platform/is-online'
import { usePermissionReading } from '#renderer/permission/permission-client'
import { isSameSlice } from '../capsule/capsule-slice'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { isMicrophoneLidClosed } from '../engine/microphone/devices'
import { microphoneCaptureStatus, microphoneSwitchStatus } from '../engine/microphone-status'
import type { LocalRecordingPageState } from '../engine/page/page-state'
import type { RecordingSessionSnapshot } from '../engine/session/session-state'
import { getLocalRecordingPage, getRecordingSession } from '../engine/session-host'
import type { RecordingNotice } from './notice-catalogue'
import { buildRecordingNoticeSlice } from './notice-slice'
import { resolveRecordingNotice } from './resolve-notice'

function selectSession({ phase, storage, startGate, sources }: RecordingSessionSnapshot) {
  return {
    domainPhase: phase,
    isStorageUnavailable: storage.kind === 'unavailable',
    isStartGateOpen: startGate.kind === 'open',
    microphone: sources.microphone,
  }
}

/** Whether the recording that another window holds can be exported from here. A change of owner ends `isHeld`. */
function useReadOnlyBackup(isHeld: boolean): boolean {
  const [exists, setExists] = useState(false)
  useEffect(() => {
    if (!isHeld) return
    let isCurrent = true
    getLocalRecordingPage()
      .hasReadOnlyBackup()
      .then((answer) => isCurrent && setExists(answer))
      // Without an answer the export is not offered.
      .catch(() => {})
    return () => {
      isCurrent = false
      setExists(false)
    }
  }, [isHeld])
  return exists
}

function readGuidance() {
  const prompt = getAppDownloadPrompt()
  return prompt && { prompt, hasUrl: getAppDownloadUrl(prompt) !== undefined }
}

export function useRecordingNotice(
  pageState: LocalRecordingPageState,
  recording: LocalRecordingHandle | null,
): RecordingNotice | null {
  const slice = useStoreSelector(recording, (now) => (now ? buildRecordingNoticeSlice(now) : null), isSameSlice)
  const { microphone, ...session } = useStoreSelector(getRecordingSession(), selectSession, isSameSlice)
  const { signal, device } = useStore(microphoneCaptureStatus)
  const { isDesktop, isMac } = readPlatformInfo()
  return resolveRecordingNotice({
    ...session,
    pageState,
    slice,
    guidance: readGuidance(),
    isBrowser: !isDesktop,
    micPermission: usePermissionReading('microphone') ?? 'unreadable',
    canOpenSystemSettings: isDesktop && isMac,
    microphoneLidClosed: isMicrophoneLidClosed(microphone.devices, device?.deviceId ?? microphone.deviceId),
    hasMicrophone: microphone.devices.some(({ unavailableReason }) => !unavailableReason),
    micSignal: signal,
    micSwitch: useStore(microphoneSwitchStatus).kind,
    hasReadOnlyBackup: useReadOnlyBackup(pageState.kind === 'blocked' && pageState.reason === 'in-use'),
    online: useSyncExternalStore(onlineManager.subscribe, isOnline),
  })
}
