import { z } from 'zod'
import { createDeferred } from '#shared/async/deferred'
import { withinBudget } from '#shared/async/within-budget'
import type { DesktopBridge } from '#shared/ipc/desktop-bridge'
import {
  RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS,
  RECORDING_VAULT_PORT_RELAY_TYPE,
  type VaultPortKind,
} from '#shared/recording-domain/port-grant'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'

const relayMessageSchema = z.object({
  type: z.literal(RECORDING_VAULT_PORT_RELAY_TYPE),
  grantId: z.string(),
  kind: z.string(),
})

/** Claims the port of a grant from the bridge. Nothing is sent on it, so it can be transferred to a worker. */
export async function claimVaultPort(
  ports: Pick<DesktopBridge['recordingVaultPorts'], 'claimPort'>,
  grantId: string,
  kind: VaultPortKind,
): Promise<VaultResult<MessagePort>> {
  const arrival = createDeferred<MessagePort>()

  function onMessage(event: MessageEvent<unknown>): void {
    // Frames with previewed HTML can post to this window too. A forged port would receive the recording.
    if (event.source !== window || event.origin !== window.location.origin) return
    const relayed = relayMessageSchema.safeParse(event.data).data
    const [port] = event.ports
    if (port && relayed?.grantId === grantId && relayed.kind === kind) arrival.resolve(port)
  }

  window.addEventListener('message', onMessage)
  try {
    const claimed = await ports.claimPort(grantId)
    if (!claimed.ok) return claimed
    const outcome = await withinBudget(arrival.promise, RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS)
    return outcome.kind === 'completed' ? vaultOk(outcome.value) : vaultErr('aborted')
  } finally {
    window.removeEventListener('message', onMessage)
  }
}
