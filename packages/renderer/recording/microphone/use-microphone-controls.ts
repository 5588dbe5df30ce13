import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { isSameSlice } from '../capsule/capsule-slice'
import {
  microphoneCaptureStatus,
  microphoneSwitchStatus,
  readMicrophoneChoice,
  rememberMicrophoneChoice,
} from '../engine/microphone-status'
import { isTrackPhase } from '../engine/phase-rules'
import type { RecordingSessionSnapshot } from '../engine/session/session-state'
import { getRecordingSession } from '../engine/session-host'
import { DEFAULT_ROW_ID, describeMicrophones } from './microphone-rows'

export type MicrophoneControls = ReturnType<typeof useMicrophoneControls>

function selectMicrophone({ phase, sources: { microphone } }: RecordingSessionSnapshot) {
  const { devices, deviceId } = microphone
  const trackStatus = isTrackPhase(phase) ? phase.tracks.microphone?.status : undefined
  return { live: isTrackPhase(phase), devices, deviceId, trackStatus }
}

export function useMicrophoneControls() {
  const session = getRecordingSession()
  const facts = useStoreSelector(session, selectMicrophone, isSameSlice)
  const capture = useStore(microphoneCaptureStatus)
  const switchStatus = useStore(microphoneSwitchStatus)
  const menu = describeMicrophones({ ...facts, capture, switchStatus, remembered: readMicrophoneChoice() })

  function onSelect(rowId: string): void {
    const deviceId = rowId === DEFAULT_ROW_ID ? null : rowId
    rememberMicrophoneChoice({ deviceId, label: menu.rows.find((row) => row.deviceId === rowId)?.label ?? '' })
    session.dispatch({ type: 'select-microphone-device', deviceId })
  }
  return { ...menu, live: facts.live, onSelect }
}
