import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { createVaultProbeFromVault, type VaultProbe } from '#shared/recording-domain/storage/vault-probe'
import { createBrowserVault } from '../vault/browser/browser-vault'
import { createRecordingVaultClient, type RecordingVaultClient } from '../vault/vault-client'

/** Where this page's recordings are stored. */
export interface PageVaultContext {
  readonly vault: RecordingVaultClient
  readonly probe: VaultProbe
  /** Discards a recording, through the window or tab that writes it if there is one. */
  readonly requestCrossWindowDiscard: RecordingVaultClient['requestDiscard']
}

let context: PageVaultContext | undefined

/** The core's vault or, in a browser, the page's own file store. Both answer alike. */
export function getPageVault(): PageVaultContext {
  if (context) return context
  const bridge = getDesktopBridge()
  const vault = bridge === null ? createBrowserVault() : createRecordingVaultClient(bridge)
  context = { vault, probe: createVaultProbeFromVault(vault), requestCrossWindowDiscard: vault.requestDiscard }
  return context
}

/** Looks at the recording storage without leases and without the recording runtime. */
export function getRecordingStorageProbe(): VaultProbe {
  return getPageVault().probe
}
