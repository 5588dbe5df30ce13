import { useEffect } from 'react'
import {
  getCachedRecoveryOwner,
  getCurrentRecoveryOwner,
  isUsableOwner,
  ownerKeyOf,
  resolveCurrentRecoveryOwner,
} from '#renderer/foundation/session/recording-owner'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { isVaultError } from '#shared/recording-domain/storage/vault-result'
import { recordingIdentitySource } from './engine/recording-identity'
import { recordingSourceStore } from './engine/source-store'

/** Owners who are known to have nothing waiting. */
const idleOwners = new Set<string>()
let decisions = Promise.resolve()

/** Creates the recording runtime, which is large, only if the owner left a recording that needs work at start-up. */
async function resolveRecordingHostWake(isMounted: () => boolean): Promise<void> {
  if (!isMounted() || recordingSourceStore.getSnapshot() !== null) return
  const owner = getCurrentRecoveryOwner() ?? getCachedRecoveryOwner() ?? (await resolveCurrentRecoveryOwner())
  if (!owner || !isUsableOwner(owner) || idleOwners.has(ownerKeyOf(owner))) return
  const index = (await import('./engine/obligations/page-obligation-index')).getRecordingObligationIndex()
  const seen = index.inspectOwnerSync(owner)
  const { hasStartup, status } =
    seen.kind === 'verified' || (seen.kind === 'partial' && seen.hasStartup)
      ? { hasStartup: seen.hasStartup, status: 'verified' }
      : await index.resolveOwnerObligations(owner)
  if (hasStartup && isMounted()) (await import('./engine/session-host')).getRecordingSession()
  else if (!hasStartup && status === 'verified') idleOwners.add(ownerKeyOf(owner))
}

function reportWakeFailure(error: unknown): void {
  if (isVaultError(error) && error.code === 'storage-unavailable') return
  reportRendererError(error, 'recording', { scope: 'host-wake' })
}

export function useRecordingHostWake(): void {
  useEffect(() => {
    const mount = new AbortController()
    function check(): void {
      decisions = decisions.then(() => resolveRecordingHostWake(() => !mount.signal.aborted)).catch(reportWakeFailure)
    }
    check()
    window.addEventListener('online', check, { signal: mount.signal })
    const unsubscribe = recordingIdentitySource.subscribe(check)
    return () => {
      mount.abort()
      unsubscribe()
    }
  }, [])
}
