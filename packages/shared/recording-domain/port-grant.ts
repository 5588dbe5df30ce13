/** The type of the window message in which the bridge hands a claimed port to its page. */
export const RECORDING_VAULT_PORT_RELAY_TYPE = 'tessaloom:recording-vault-port-relay'

/** A port that is neither claimed nor used within this time is closed. */
export const RECORDING_VAULT_PORT_GRANT_TIMEOUT_MS = 5000

export type VaultPortKind = 'pcm' | 'transcode'

/** Travels with a port from the core to the bridge. */
export interface PortGrantEnvelope {
  readonly grantId: string
  readonly kind: VaultPortKind
  readonly expectedOrigin: string
}
