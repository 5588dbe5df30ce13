import { useEffect } from 'react'
import { readPlatformInfo, supportsMicrophoneFlow } from '#renderer/foundation/browser/microphone'
import { getCurrentRecoveryOwner } from '#renderer/foundation/session/recording-owner'
import { readMicrophoneReading } from '#renderer/permission/permission-client'
import { createDisposables } from '#shared/state/disposables'
import { getRecordingSession, watchSystemAudioAutoEnableIfLive } from '../engine/session-host'
import { accessVisible, showRecordingAccess, syncStartGate } from './recording-access'

/** Asks for the microphone once per visit of the recording page, unless a recording is under way. */
export function useRecordingStartGate(): void {
  useEffect(() => {
    const session = getRecordingSession()
    let isMounted = true
    let isDue = isFreshIdle() && supportsMicrophoneFlow(readPlatformInfo())

    function isFreshIdle(): boolean {
      const owner = getCurrentRecoveryOwner()
      return session.getSnapshot().phase.kind === 'idle' && !(owner && session.getActiveLocalRecording(owner))
    }

    // A recording that turned up during the first reading puts the question off until it has ended.
    async function askIfDue(): Promise<void> {
      if (!isDue || !isFreshIdle()) return
      isDue = false
      const reading = await readMicrophoneReading().catch(() => 'unreadable')
      if (!isMounted || reading === 'granted' || accessVisible.get()) return
      if (isFreshIdle()) showRecordingAccess()
      else isDue = true
    }

    const check = () => void askIfDue()
    syncStartGate()
    check()
    const watches = createDisposables(
      session.subscribe(check),
      session.subscribeLocalRecordings(check),
      watchSystemAudioAutoEnableIfLive(session),
    )
    return () => {
      isMounted = false
      watches.dispose()
    }
  }, [])
}
