import { useRouter } from '@tanstack/react-router'
import { lazy, Suspense, useEffect } from 'react'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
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

const PermissionAccessDialog = lazy(async () => ({
  default: (await import('#renderer/permission/permission-access-dialog')).PermissionAccessDialog,
}))

/** Turns a gated start request into the question for permissions, and its completion into a start. */
export function RecordingAccessGate() {
  const router = useRouter()
  const isDesktop = useIsDesktop()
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

  function complete(): void {
    closeRecordingAccess()
    startRecordingRequest()
    if (!isRecordingRoutePath(router.state.location.pathname)) void router.navigate({ href: RECORDING_ROUTE_PATH })
  }

  usePermissionAccessExit('recording', (kind) => {
    if (!isVisible) return
    if (kind === 'completed') complete()
    else closeRecordingAccess()
  })
  if (isDesktop || !isVisible) return null
  return (
    <Suspense>
      <PermissionAccessDialog onComplete={complete} onDismiss={closeRecordingAccess} />
    </Suspense>
  )
}
