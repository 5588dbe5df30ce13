import { readAccountScopedStorage, writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { currentAccessToken } from '#renderer/foundation/session/session'
import { fetchSystemConfig } from '#renderer/foundation/system-config'
import { withinBudget } from '#shared/async/within-budget'
import type { PcmChannels } from '#shared/recording-domain/storage/pcm-geometry'
import { CHANNEL_CONFIG_TIMEOUT_MS } from '../limits'
import type { SystemAvailability } from '../session/session-state'

const STORAGE_PREFIX = 'tessaloom.recording.dual-channel:'

/** The backend's last answer is remembered, so that a start neither waits for the network nor depends on it. */
async function acceptsDualChannel(): Promise<boolean> {
  const token = currentAccessToken()
  const remembered = () => readAccountScopedStorage(STORAGE_PREFIX, null, token)
  const refresh = fetchSystemConfig(token).then(({ capDualChannel }) =>
    writeAccountScopedStorage(STORAGE_PREFIX, String(capDualChannel), token),
  )
  const refreshed = withinBudget(refresh, CHANNEL_CONFIG_TIMEOUT_MS)
  if (remembered() === null) await refreshed
  return remembered() === 'true'
}

/** With one channel, system audio is mixed into the microphone's. */
export async function resolveDefaultChannels(systemAudio: SystemAvailability): Promise<PcmChannels> {
  return systemAudio.kind === 'available' && (await acceptsDualChannel()) ? 2 : 1
}
