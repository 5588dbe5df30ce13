import { useEffect } from 'react'
import { readPlatformInfo, supportsMicrophoneFlow } from '#renderer/foundation/browser/microphone'
import { getCurrentRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { readMicrophoneReading } from '#renderer/permission/permission-client'
import { getRecordingSession, watchSystemAudioAutoEnableIfLive } from '../engine/session-host'
import { accessVisible, showRecordingAccess } from './recording-access'

/** Asks for the microphone once per visit of the recording page, unless a recording is under way. */
export function useRecordingStartGate(): void {
  useEffect(() => {
    const session = getRecordingSession()
    let isMounted = true

    function isFreshIdle(): boolean {
      const owner = getCurrentRecoveryOwner()
      return session.getSnapshot().phase.kind === 'idle' && !(owner && session.getActiveLocalRecording(owner))
    }

    async function askIfNeeded(): Promise<void> {
      const reading = await readMicrophoneReading().catch(() => 'unreadable')
      if (isMounted && reading !== 'granted' && isFreshIdle() && !accessVisible.get()) showRecordingAccess()
    }

    if (isFreshIdle() && supportsMicrophoneFlow(readPlatformInfo())) void askIfNeeded()
    const stopWatching = watchSystemAudioAutoEnableIfLive(session)
    return () => {
      isMounted = false
      stopWatching()
    }
  }, [])
}
