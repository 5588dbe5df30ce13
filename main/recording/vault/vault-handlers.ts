import type { BrowserWindow } from 'electron'
import { sendToWindow } from '#main/ipc/push'
import {
  MAX_IPC_READ_RANGE_BYTES,
  recordingVaultMediaChannels as media,
  recordingVaultPortsChannels as port,
  recordingVaultChannels as storage,
} from '#shared/ipc/recording-vault-channels'
import { type VaultResult, vaultErr, vaultOk } from '#shared/recording-domain/storage/vault-result'
import type { DiscardRoutes, LockBroker } from './lock-broker'
import type { AudioExporter } from './media/audio-exporter'
import type { Playback } from './media/playback'
import type { StreamUploader } from './media/stream-uploader'
import { createUploadProgressReporter } from './media/upload-progress'
import type { VaultPorts } from './ports/vault-ports'
import type { AssetStaging } from './store/asset-staging'
import type { VaultStore } from './store/vault-store'
import type { VaultHandlers } from './vault-ipc-binder'

export interface VaultServices {
  readonly store: VaultStore
  readonly staging: AssetStaging
  readonly locks: LockBroker
  readonly ports: VaultPorts
  readonly playback: Playback
  readonly exporter: AudioExporter
  readonly uploader: StreamUploader
  getWindows(): readonly BrowserWindow[]
  /** Resolves when the leases of pages that have gone are free. */
  lostLeasesReleased(): Promise<unknown>
  openRecordingsDirectory(): Promise<VaultResult>
}

const isReadable = (start: number, end: number) => start <= end && end - start <= MAX_IPC_READ_RANGE_BYTES
const okIfOwned = (isOwned: boolean) => (isOwned ? vaultOk() : vaultErr('ownership-mismatch'))

export function createVaultHandlers(services: VaultServices): VaultHandlers {
  const { store, staging, locks, ports, playback, exporter, uploader, getWindows, lostLeasesReleased } = services

  const discardRoutes: DiscardRoutes = {
    removeDirect: store.removeRecording,
    sendToWriter(holderId, request) {
      const window = getWindows().find((each) => !each.isDestroyed() && String(each.webContents.id) === holderId)
      if (window !== undefined) sendToWindow(window, storage.discardRequest, request)
      return window !== undefined
    },
  }

  return {
    [storage.readRootMeta]: (_, key) => store.readRootMeta(key),
    [storage.writeRootMeta]: (_, key, text) => store.writeRootMeta(key, text),
    [storage.deleteRootMeta]: (_, key) => store.deleteRootMeta(key),
    [storage.updateObligation]: (_, update) => store.updateObligation(update),
    [storage.readMeta]: (_, id, key) => store.readMeta(id, key),
    [storage.writeMeta]: (_, id, key, text) => store.writeMeta(id, key, text),
    [storage.ensureMeta]: (_, id, key, text) => store.ensureMeta(id, key, text),
    [storage.deleteMeta]: (_, id, key) => store.deleteMeta(id, key),
    [storage.listRecordings]: store.listRecordings,
    [storage.removeRecording]: (_, id) => store.removeRecording(id),
    [storage.checkFreeSpace]: store.checkFreeSpace,
    [storage.probeStorage]: store.probeStorage,

    [storage.initPcm]: (_, input) => store.initPcm(input),
    [storage.statPcm]: (_, id) => store.statPcm(id),
    [storage.repairPcmTail]: (_, id) => store.repairPcmTail(id),
    [storage.readPcmRange]: (_, id, start, end) =>
      isReadable(start, end) ? store.readPcmRange(id, start, end) : vaultErr('invalid-key'),
    [storage.deletePcm]: (_, id) => store.deletePcm(id),
    [storage.statM4a]: (_, id) => store.statM4a(id),
    [storage.readM4aRange]: (_, id, start, end) =>
      isReadable(start, end) ? store.readM4aRange(id, start, end) : vaultErr('invalid-key'),
    [storage.deleteM4a]: (_, id) => store.deleteM4a(id),

    [storage.listAssets]: (_, id) => store.listAssets(id),
    [storage.writeAsset]: (_, id, assetId, bytes) => store.writeAsset(id, assetId, bytes),
    [storage.readAsset]: (_, id, assetId) => store.readAsset(id, assetId),
    [storage.deleteAsset]: (_, id, assetId) => store.deleteAsset(id, assetId),
    [storage.beginAssetWrite]: ({ holderId }, id, assetId) => staging.begin(id, assetId, holderId),
    [storage.writeAssetChunk]: ({ holderId }, uploadId, offset, bytes) =>
      staging.writeChunk(uploadId, holderId, offset, bytes),
    [storage.commitAssetWrite]: ({ holderId }, uploadId, byteLength) => staging.commit(uploadId, holderId, byteLength),
    [storage.abortAssetWrite]: ({ holderId }, uploadId) => staging.abort(uploadId, holderId),

    // A reloaded page must not be refused because of the leases of its own earlier document.
    [storage.acquireLock]: async (caller, kind, id) => {
      await lostLeasesReleased()
      return caller.isGone() ? vaultErr('aborted') : locks.acquire(kind, id, caller.holderId)
    },
    [storage.getActiveCapturingIds]: () => lostLeasesReleased().then(() => vaultOk(locks.getActiveCapturingIds())),
    [storage.releaseLock]: ({ holderId }, leaseId) => locks.releaseLease(leaseId, holderId),
    [storage.hasActiveBackupReaders]: (_, id) => locks.hasActiveBackupReaders(id),
    [storage.requestDiscard]: (_, id) => lostLeasesReleased().then(() => locks.requestDiscard(id, discardRoutes)),
    [storage.replyDiscard]: ({ holderId }, requestId, reply) => locks.replyDiscard(requestId, holderId, reply),

    [media.openPlaybackMedia]: playback.open,
    [media.releasePlaybackMedia]: ({ holderId }, token) => playback.release(token, holderId),
    [media.exportAudioToDisk]: exporter.exportAudioToDisk,
    [media.cancelExportAudio]: ({ holderId }, exportId) => okIfOwned(exporter.cancelExport(exportId, holderId)),
    [media.streamUploadAttempt]: ({ holderId, window }, request) =>
      uploader.sendAttempt(
        holderId,
        request,
        createUploadProgressReporter(request.uploadId, (event) =>
          sendToWindow(window, media.streamUploadProgress, event),
        ),
      ),
    [media.abortStreamUpload]: ({ holderId }, uploadId) => okIfOwned(uploader.abortUpload(uploadId, holderId)),
    [media.openRecordingsDirectory]: services.openRecordingsDirectory,

    [port.openPcmPort]: ports.openPcmPort,
    [port.openTranscodePort]: ports.openTranscodePort,
    [port.confirmPortGrant]: ({ holderId }, grantId) => ports.confirmGrant(grantId, holderId),
    [port.readTranscodeOutputRange]: ({ holderId }, sessionId, start, end) =>
      ports.readOutputRange(sessionId, holderId, start, end),
    [port.cleanupTranscodeOutput]: ({ holderId }, sessionId) => ports.cleanupOutput(sessionId, holderId),
  }
}
