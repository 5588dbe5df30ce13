import { randomBytes } from 'node:crypto'
import { RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS } from '#shared/recording-domain/port-grant'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'

const GRANT_ID_BYTES = 32

/** Ports that were sent to a page and not yet claimed. One that stays unclaimed is revoked. */
export function createPortGrantRegistry() {
  const pending = new Map<string, { readonly ownerId: string; readonly timer: NodeJS.Timeout }>()

  /** The grant is no longer pending: its port is in use, or closed. */
  function settle(grantId: string): void {
    clearTimeout(pending.get(grantId)?.timer)
    pending.delete(grantId)
  }

  return {
    settle,
    issue(ownerId: string, onRevoke: () => void): string {
      const grantId = randomBytes(GRANT_ID_BYTES).toString('hex')
      const revoke = () => {
        settle(grantId)
        onRevoke()
      }
      pending.set(grantId, { ownerId, timer: setTimeout(revoke, RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS).unref() })
      return grantId
    },
    confirm(grantId: string, ownerId: string): VaultResult {
      const grant = pending.get(grantId)
      if (grant === undefined) return vaultErr('not-found')
      if (grant.ownerId !== ownerId) return vaultErr('ownership-mismatch')
      settle(grantId)
      return vaultOk()
    },
  }
}
