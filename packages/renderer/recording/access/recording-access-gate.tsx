import { useRouter } from '@tanstack/react-router'
import { useEffect } from 'react'
import { useStore, useStoreSelector } from '#renderer/foundation/browser/use-store'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { usePermissionAccessExit } from '#renderer/permission/permission-client'
import { isActivePhase } from '../engine/phase-rules'
import { recordingSourceStore } from '../engine/source-store'
import { startOnRecordingPage, subscribeStartRequests, takePendingStartRequest } from '../start-request'
import { accessVisible, closeRecordingAccess, showRecordingAccess, syncStartGate } from './recording-access'

const PermissionAccessDialog = lazyPiece(
  async () => (await import('#renderer/permission/permission-access-dialog')).PermissionAccessDialog,
)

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
    startOnRecordingPage(router)
  }

  usePermissionAccessExit('recording', (kind) => {
    if (!isVisible) return
    if (kind === 'completed') complete()
    else closeRecordingAccess()
  })
  if (isDesktop || !isVisible) return null
  return <PermissionAccessDialog onComplete={complete} onClose={closeRecordingAccess} />
}
