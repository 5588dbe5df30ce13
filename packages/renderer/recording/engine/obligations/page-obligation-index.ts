/*
 * Builds the page's obligation index on the first request and gives the same instance to later
 * callers. The backend is picked at that moment: the desktop bridge's vault if there is one,
 * otherwise OPFS storage with legacy records read as well.
 */
import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { createOpfsStorage } from '#renderer/foundation/recording-storage/opfs-storage'
import { addRendererBreadcrumb, reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { CUSTODY_BROADCAST_CHANNEL, CUSTODY_INDEX_STORAGE_KEY } from '#shared/recording-domain/custody/custody-messages'
import { createObligationBackend } from './obligation-backend'
import { createRecordingObligationIndex, type RecordingObligationIndex } from './obligation-index'

let index: RecordingObligationIndex | undefined

function createBackend() {
  const vault = getDesktopBridge()?.recordingVault
  return vault
    ? createObligationBackend(vault)
    : createObligationBackend(createOpfsStorage(), { readsLegacyRecords: true })
}

/** The page's one index. Using it does not load the recording runtime. */
export function getRecordingObligationIndex(): RecordingObligationIndex {
  // The `??=` runs the factory only while `index` is unset, so a second call neither opens another
  // BroadcastChannel nor picks a backend again.
  index ??= createRecordingObligationIndex({
    backend: createBackend(),
    storage: {
      read: () => readLocalPreference(CUSTODY_INDEX_STORAGE_KEY),
      write: (text) => writeLocalPreference(CUSTODY_INDEX_STORAGE_KEY, text),
    },
    channel: new BroadcastChannel(CUSTODY_BROADCAST_CHANNEL),
    // The kind is part of the fingerprint, so that different index problems are grouped apart.
    reportIndexIssue: (kind, error) =>
      reportRendererError(error, 'recording', {
        level: 'warning',
        scope: 'local:obligation-index',
        fingerprint: ['storage', kind],
      }),
    breadcrumb: (message, data) => addRendererBreadcrumb('recording', message, data),
  })
  return index
}
