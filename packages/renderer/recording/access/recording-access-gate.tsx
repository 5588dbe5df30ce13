import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { usePermissionAccessExit } from '#renderer/permission/permission-client'
import { isActivePhase } from '../engine/phase-rules'
import { recordingSourceStore } from '../engine/source-store'
import {
  isRecordingRoutePath,
  RECORDING_ROUTE_PATH,
  startRecordingRequest,
  subscribeStartRequests,
  takePendingStartRequest,
} from '../start-request'
import { accessVisible, closeRecordingAccess, showRecordingAccess, syncStartGate } from './recording-access'

/** Turns a gated start request into the permission window, and its completion into a start. */
export function RecordingAccessGate() {
  const router = useRouter()
  const session = useStoreSelector(recordingSourceStore, (source) => source?.host)
  const isActive = useStoreSelector(session, (snapshot) => snapshot !== undefined && isActivePhase(snapshot.phase))
  const isVisible = useStore(accessVisible)

  useEffect(() => {
    // A request made during a recording waits for its end.
    if (isActive) return
    const check = () => takePendingStartRequest('gated') && showRecordingAccess()
    check()
    return subscribeStartRequests(check)
  }, [isActive])

  useEffect(() => recordingSourceStore.subscribe(syncStartGate), [])
  useEffect(() => closeRecordingAccess, [])

  usePermissionAccessExit('recording', (kind) => {
    if (!isVisible) return
    closeRecordingAccess()
    if (kind !== 'completed') return
    startRecordingRequest()
    if (!isRecordingRoutePath(router.state.location.pathname)) void router.navigate({ href: RECORDING_ROUTE_PATH })
  })
  return null
}
