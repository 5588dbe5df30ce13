import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { createVaultProbeFromVault, type VaultProbe } from '#shared/recording-domain/storage/vault-probe'
import { createRecordingVaultClient, type RecordingVaultClient } from '../vault/vault-client'
import { RecordingStoreUnavailableError } from './store/store-errors'

/** Where this page's recordings are stored. */
export interface PageVaultContext {
  readonly vault: RecordingVaultClient
  readonly probe: VaultProbe
  /** Asks the core to discard a recording, through the window that holds it if there is one. */
  readonly requestCrossWindowDiscard: RecordingVaultClient['requestDiscard']
}

let context: PageVaultContext | undefined

/** Only the desktop application has a vault: elsewhere this throws `RecordingStoreUnavailableError`. */
export function getPageVault(): PageVaultContext {
  if (context) return context
  const bridge = getDesktopBridge()
  if (bridge === null) throw new RecordingStoreUnavailableError('unavailable')
  const vault = createRecordingVaultClient(bridge)
  context = { vault, probe: createVaultProbeFromVault(vault), requestCrossWindowDiscard: vault.requestDiscard }
  return context
}

/** Looks at the recording storage without leases and without the recording runtime. */
export function getRecordingStorageProbe(): VaultProbe {
  return getPageVault().probe
}
