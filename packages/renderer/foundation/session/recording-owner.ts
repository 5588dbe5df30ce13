import { deriveOwnerBindingKey } from '#shared/recording-domain/storage/meta-keys'
import type { ProbedVault } from '#shared/recording-domain/storage/vault-probe'
import { getDesktopBridge } from '../platform/desktop-bridge'
import { getPlatform } from '../platform/platform'
import { createRecordingOwner } from './create-recording-owner'
import { readSessionAccount, recordSessionAccount, subscribeAccount } from './session'

export {
  isStableUidOwner as isUsableOwner,
  vaultOwnerKey as ownerKeyOf,
} from '#shared/recording-domain/storage/vault-owner'
export { sameRecordingOwner } from './same-recording-owner'

const apiBaseUrl = getPlatform().env.apiBaseUrl ?? ''

const loadBrowserStorage = async () => (await import('../recording-storage/opfs-storage')).createOpfsStorage()

/** Where a browser keeps the bindings. Its code is no part of a page's start. */
const browserBindings: Pick<ProbedVault, 'readRootMeta' | 'writeRootMeta' | 'deleteRootMeta'> = {
  readRootMeta: async (key) => (await loadBrowserStorage()).readRootMeta(key),
  writeRootMeta: async (key, text) => (await loadBrowserStorage()).writeRootMeta(key, text),
  deleteRootMeta: async (key) => (await loadBrowserStorage()).deleteRootMeta(key),
}

export const {
  getCurrentRecoveryOwner,
  subscribeRecoveryOwner,
  getCachedRecoveryOwner,
  getCurrentCredentialHash,
  getCurrentOwnerEnvironment,
  resolveRecoveryOwner,
  resolveCurrentRecoveryOwner,
  bindOfflineOwner,
  bindRecoveryOwnerAfterLogin,
  unbindRecoveryOwner,
  isRecoveryOwnerSettled,
  settleRecoveryOwner,
  readOwnerBindingSession,
} = createRecordingOwner({
  apiBaseUrl,
  account: { get: readSessionAccount, subscribe: subscribeAccount },
  vault: getDesktopBridge()?.recordingVault ?? browserBindings,
  recordSessionAccount,
})

/** The core forgets a binding together with the token. Without a core the page does. */
function unbindGivenUpTokens(): void {
  let { token } = readSessionAccount()
  subscribeAccount(() => {
    const previous = deriveOwnerBindingKey(apiBaseUrl, token)
    const isGivenUp = token !== readSessionAccount().token
    token = readSessionAccount().token
    if (isGivenUp && previous !== null) void unbindRecoveryOwner(previous.environment, previous.credHash)
  })
}

if (getDesktopBridge() === null) unbindGivenUpTokens()
