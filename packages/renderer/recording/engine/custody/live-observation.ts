import type { CustodyContent } from '#shared/recording-domain/storage/manifest-custody-view'
import type { RecordingOwner } from '#shared/recording-domain/storage/vault-owner'
import type { Off } from '#shared/state/disposables'
import type { LocalRecordingHandle } from './handle'
import type { AssetStatus, LocalRecordingSnapshot } from './snapshot'

/** What a note needs to know of a recording in order to show its unpublished edits. */
export interface RecordingObservation {
  readonly recordingId: string
  readonly noteId: string
  readonly source: 'live-handle' | 'opfs-disk'
  readonly contentRevision: number
  readonly durableContentRevision: number
  /** What the note is known to carry. */
  readonly baselineContent: CustodyContent | null
  readonly content: CustodyContent
  readonly submittedContent: CustodyContent | null
  readonly pendingContent: boolean
  readonly hasValidPublication: boolean
  readonly blocked: boolean
  readonly abandoned: boolean
  readonly remoteAssetFiles: readonly { readonly assetId: string; readonly fileId: string }[]
  readonly assetStates: Readonly<Record<string, AssetStatus['status']>>
}

export interface LiveWriter
  extends Pick<
    LocalRecordingHandle,
    'owner' | 'subscribe' | 'flushContent' | 'retrySync' | 'readAsset' | 'retainBytes'
  > {
  readonly recordingId: string
  getObservation(): RecordingObservation
}

export interface LiveWriterSource {
  listForOwner(owner: RecordingOwner): LiveWriter[]
  subscribe(listener: () => void): Off
}

export function projectLiveHandleObservation(snapshot: LocalRecordingSnapshot): RecordingObservation {
  const { recordingId, noteId, content, publication, durableContentRevision, pendingContent } = snapshot
  return {
    recordingId,
    noteId,
    source: 'live-handle',
    contentRevision: content.revision,
    durableContentRevision,
    baselineContent: publication?.confirmedContent ?? snapshot.sealedContent,
    content,
    submittedContent: publication?.submittedContent ?? null,
    pendingContent,
    hasValidPublication: publication !== null,
    blocked: snapshot.publicationIssue !== null,
    abandoned: snapshot.abandon !== null,
    remoteAssetFiles: publication ? [...publication.receipt.assets, ...publication.uploadedAssets] : [],
    assetStates: Object.fromEntries(Object.entries(snapshot.assetStatus).map(([id, { status }]) => [id, status])),
  }
}

export function createLiveWriterSource(coordinator: {
  listLocalRecordings(owner: RecordingOwner): LocalRecordingHandle[]
  subscribeLocalRecordings(listener: () => void): Off
}): LiveWriterSource {
  const writers = new WeakMap<LocalRecordingHandle, LiveWriter>()

  function writerOf(handle: LocalRecordingHandle): LiveWriter {
    const { id, owner, subscribe, flushContent, retrySync, readAsset, retainBytes } = handle
    const writer = writers.get(handle) ?? {
      recordingId: id,
      owner,
      subscribe,
      flushContent,
      retrySync,
      readAsset,
      retainBytes,
      getObservation: () => projectLiveHandleObservation(handle.getSnapshot()),
    }
    writers.set(handle, writer)
    return writer
  }

  return {
    listForOwner: (owner) => coordinator.listLocalRecordings(owner).map(writerOf),
    subscribe: coordinator.subscribeLocalRecordings,
  }
}
