import { getDesktopBridge } from '../platform/desktop-bridge'
import { getPlatform } from '../platform/platform'
import { createRecordingOwner } from './create-recording-owner'
import { readSessionAccount, recordSessionAccount, subscribeAccount } from './session'

export {
  isStableUidOwner as isUsableOwner,
  vaultOwnerKey as ownerKeyOf,
} from '#shared/recording-domain/storage/vault-owner'
export { sameRecordingOwner } from './same-recording-owner'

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
  apiBaseUrl: getPlatform().env.apiBaseUrl ?? '',
  account: { get: readSessionAccount, subscribe: subscribeAccount },
  vault: getDesktopBridge()?.recordingVault ?? null,
  recordSessionAccount,
})
