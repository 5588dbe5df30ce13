import {
  type PortGrantEnvelope as Grant,
  RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS,
  RECORDING_VAULT_PORT_RELAY_TYPE,
} from '#shared/recording-domain/port-grant'
import { isTrustedVaultPortOrigin } from '#shared/recording-domain/port-origin'

const MAX_PENDING_VAULT_PORTS = 64
const MAX_GRANT_ID_LENGTH = 128

export type ClaimResult = { readonly ok: true } | { readonly ok: false; readonly code: string }

interface PendingPort {
  readonly port: MessagePort
  readonly grant: Grant
  readonly expiry: ReturnType<typeof setTimeout>
}

interface PendingClaim {
  readonly settle: (result: ClaimResult) => void
  readonly expiry: ReturnType<typeof setTimeout>
}

export interface VaultPortRelayOptions {
  /** The page's own window; the port is posted to it. */
  readonly page: Pick<Window, 'postMessage'> & { readonly location: { readonly origin: string } }
  confirmGrant(grantId: string): Promise<ClaimResult>
}

export interface VaultPortRelay {
  receivePort(payload: unknown, ports: readonly MessagePort[]): void
  claimPort(grantId: unknown): Promise<ClaimResult>
}

const isGrantId = (value: unknown): value is string =>
  typeof value === 'string' && value.length >= 1 && value.length <= MAX_GRANT_ID_LENGTH

function readGrant(payload: unknown): Grant | null {
  if (typeof payload !== 'object' || payload === null) return null
  const { grantId, kind, expectedOrigin } = payload as Partial<Record<keyof Grant, unknown>>
  if (!isGrantId(grantId) || (kind !== 'pcm' && kind !== 'transcode')) return null
  if (typeof expectedOrigin !== 'string' || expectedOrigin === '') return null
  return { grantId, kind, expectedOrigin }
}

const refusal = (code: string): ClaimResult => ({ ok: false, code })

/**
 * Delivers a port from the core to the page that claims it. Port and claim may arrive in either order, and each expires
 * with the grant. The page's origin is checked again before each step, since the page may navigate.
 */
export function createVaultPortRelay({ page, confirmGrant }: VaultPortRelayOptions): VaultPortRelay {
  const pendingVaultPorts = new Map<string, PendingPort>()
  const pendingVaultPortClaims = new Map<string, PendingClaim>()

  const isTrusted = (grant: Grant) => isTrustedVaultPortOrigin(page.location.origin, grant.expectedOrigin)

  function takePending<Pending extends { expiry: ReturnType<typeof setTimeout> }>(
    table: Map<string, Pending>,
    grantId: string,
  ): Pending | undefined {
    const pending = table.get(grantId)
    if (pending === undefined) return undefined
    table.delete(grantId)
    clearTimeout(pending.expiry)
    return pending
  }

  function relay({ grantId, kind }: Grant, port: MessagePort): boolean {
    try {
      const message = { type: RECORDING_VAULT_PORT_RELAY_TYPE, grantId, kind }
      page.postMessage(message, page.location.origin, [port])
      return true
    } catch {
      return false
    }
  }

  async function confirmAndRelay(grant: Grant, port: MessagePort): Promise<ClaimResult> {
    const refuse = (result: ClaimResult) => {
      port.close()
      return result
    }
    if (!isTrusted(grant)) return refuse(refusal('ownership-mismatch'))
    const confirmation = await confirmGrant(grant.grantId).catch(() => refusal('aborted'))
    if (!confirmation.ok) return refuse(confirmation)
    if (!isTrusted(grant) || !relay(grant, port)) return refuse(refusal('ownership-mismatch'))
    return confirmation
  }

  function receivePort(payload: unknown, ports: readonly MessagePort[]): void {
    const port = ports[0]
    if (typeof port?.close !== 'function') return
    const grant = readGrant(payload)
    if (grant === null) {
      port.close()
      return
    }
    const claim = takePending(pendingVaultPortClaims, grant.grantId)
    if (!isTrusted(grant)) {
      port.close()
      claim?.settle(refusal('ownership-mismatch'))
      return
    }
    if (claim !== undefined) {
      void confirmAndRelay(grant, port).then(claim.settle)
      return
    }
    if (pendingVaultPorts.size >= MAX_PENDING_VAULT_PORTS) {
      port.close()
      return
    }
    takePending(pendingVaultPorts, grant.grantId)?.port.close()
    const expiry = setTimeout(
      () => takePending(pendingVaultPorts, grant.grantId)?.port.close(),
      RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS,
    )
    pendingVaultPorts.set(grant.grantId, { port, grant, expiry })
  }

  async function claimPort(grantId: unknown): Promise<ClaimResult> {
    if (!isGrantId(grantId)) return refusal('invalid-key')
    const waiting = takePending(pendingVaultPorts, grantId)
    if (waiting !== undefined) return confirmAndRelay(waiting.grant, waiting.port)
    if (pendingVaultPortClaims.has(grantId) || pendingVaultPortClaims.size >= MAX_PENDING_VAULT_PORTS) {
      return refusal('invalid-key')
    }
    return new Promise((resolve) => {
      const expiry = setTimeout(
        () => takePending(pendingVaultPortClaims, grantId)?.settle(refusal('aborted')),
        RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS,
      )
      pendingVaultPortClaims.set(grantId, { settle: resolve, expiry })
    })
  }

  return { receivePort, claimPort }
}
